/*
 * Runs the dialog in which a service is created or edited. For a stored service, the newest record
 * and its related lists are fetched together and turned into form values; a new one starts with
 * the form's defaults. The editor is given the steps of saving: `problem` reports what would be
 * lost, `prepare` waits for uploads, and `save` builds and sends the request. Switching
 * availability and deleting bypass the form and take effect at once. The texts for the collapsed
 * groups are derived from the current values.
 */
import { afterRenderEffect, Component, computed, inject, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { forkJoin, map, tap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList, withRows } from '../../core/requests/loaded-list';
import { basedOn } from '../../core/requests/version.model';
import { LoginService } from '../../core/session/login.service';
import { bracketProblem, labelFilterValidation, withLabels } from '../../label-filter/label-filter.model';
import { LabelRowsComponent } from '../../label-filter/label-rows.component';
import { type Label, ModuleId } from '../../labels/label.model';
import { LabelsService } from '../../labels/labels.service';
import { injectDialog } from '../../shared/dialogs/dialog';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { injectStoredPicture } from '../../shared/files/picture';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { fixedChoices } from '../service-codes.model';
import type { ServiceItem } from '../service.model';
import { ServicesService } from '../services.service';
import { FieldGroupComponent } from './field-group.component';
import { getDepartmentDropdown, messageSelect } from './service-choices';
import { ServiceFamiliesComponent } from './service-families.component';
import {
  checkForm,
  createRequest,
  eventOf,
  itemValues,
  type OpenedItem,
  openedItem,
  type ServiceItemForm,
  serviceItemForm,
  type ServiceItemFormModel,
  updateRequest,
} from './service-item-form';
import { ServiceOptionsComponent } from './service-options.component';
import { ServicePicturesComponent } from './service-pictures.component';

/** Creates or edits a service. The fields that every service needs come first, the others are in collapsed groups. */
@Component({
  selector: 'app-service-item-dialog',
  imports: [
    FieldGroupComponent,
    formParts,
    LabelRowsComponent,
    ServiceFamiliesComponent,
    ServiceOptionsComponent,
    ServicePicturesComponent,
  ],
  templateUrl: './service-item.dialog.html',
  styles: '.available { display: flex; align-items: center; gap: 0.75rem; } .delete { margin-inline-start: auto; }',
})
export class ServiceItemDialogComponent {
  readonly #dialogs = injectDialogs();
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #storedPicture = injectStoredPicture();
  protected readonly labels = inject(LabelsService);
  protected readonly service = inject(ServicesService);
  readonly dialog = injectDialog<ServiceItem | undefined>();
  protected readonly item = this.dialog.data;
  protected readonly choices = fixedChoices;

  readonly #messages = new LoadedList(() => this.service.getMessagesByCustomer());
  readonly #departments = new LoadedList(() => this.service.getAssignDepartments());
  /**
   * No event is passed, so messages without a schedule are on offer too. `#problem` refuses such a
   * message if it is to be scheduled.
   */
  protected readonly messageChoices = withRows(
    this.#messages,
    computed(() => messageSelect(null, null, this.#messages.rows())),
  );
  protected readonly departments = withRows(
    this.#departments,
    computed(() => getDepartmentDropdown(this.#departments.rows())),
  );
  protected readonly labelList = toSignal(
    this.labels.filteredLabelsObservable(ModuleId.stay, -1, true).pipe(map((all) => all as Label[])),
    { requireSync: true },
  );
  /**
   * Undefined while the options component isn't rendered.
   */
  protected readonly optionEditor = viewChild(ServiceOptionsComponent);

  readonly form = serviceItemForm();
  readonly editor = new Editor<ServiceItemForm, OpenedItem, string>({
    form: this.form,
    // A new service has no item, so there is nothing to load.
    load: () => this.item && this.#open(this.item.ServiceItemID),
    values: (item: OpenedItem) => itemValues(item, this.#login.user.timeZone),
    // Stays empty until `tried()` is true, so nobody is told about problems before that.
    problem: (): string => (this.editor.tried() ? this.#problem(this.form.getRawValue()) : ''),
    prepare: (values) => {
      const names = this.#pictures(values);
      // Gives true at once if no file has to be uploaded. Otherwise it gives a promise, which
      // becomes false as soon as one of the results is false.
      return !names.some((name) => name instanceof Promise) || Promise.all(names).then((all) => !all.includes(false));
    },
    save: (entered, stored) => {
      // The cast holds only after `prepare` has succeeded, because a picture that is still
      // uploading would be a promise. The order is that of `#pictures`: first the icon, then the
      // main picture.
      const [iconCustom = null, serviceMainImage = null] = this.#pictures(entered) as (string | null)[];
      // The names must come after the spread, since they replace the picture objects of the same
      // fields.
      const values = {
        ...entered,
        iconCustom,
        serviceMainImage,
        tagFilterLines: withLabels(entered.tagFilterLines, this.labelList()),
      };
      const eventId = eventOf(values, this.#messages.rows(), stored);
      // The stored service decides between updating and creating. For a new one, the options
      // component must be rendered, because its `pending` list is the only place where the new
      // options are.
      return stored
        ? this.service.updateServiceItem(basedOn(stored, updateRequest(values, eventId, stored)))
        : this.service.addServiceItem(createRequest(values, eventId, this.optionEditor()!.pending()));
    },
    saved: (message) => {
      void this.#notices.show(message, 'Ok');
      this.dialog.close();
    },
  });
  protected readonly values = this.editor.values;
  protected readonly summaries = computed(() => {
    const {
      serviceStartTime: from,
      serviceEndTime: until,
      daysAvailable,
      gueststatusId,
      tagFilterLines,
      customerMessageId,
    } = this.values();
    // Equal hours mean the whole day, which is also the default ('0' and '0'). Otherwise the hour
    // serves as the index, so the list of hours must start at 0 and have no gaps.
    const hours =
      from === until ? 'All day' : [from, until].map((hour) => fixedChoices.hours[Number(hour)]?.text).join(' to ');
    const days = fixedChoices.availableDaysOptions.filter(({ value }) => daysAvailable?.includes(value));
    // The days are cut to three letters. The check for `value` keeps the entry "None" from being
    // shown as a message when nothing is chosen.
    return {
      hours: [hours, ...days.map(({ text }) => text.slice(0, 3))].join(', '),
      audience: gueststatusId?.length || tagFilterLines.length ? 'Some' : 'Everybody',
      message: this.messageChoices.rows().find(({ value }) => value && value === customerMessageId)?.title ?? '',
    };
  });

  constructor() {
    this.service.fetchServiceTypes();
    this.service.fetchServiceCategoriesByProvider();
    this.service.statusofGuestServiceList();
    this.#messages.load();
    this.#departments.load();
    // The fields of a stored service appear after the dialog has already set the focus, so the focus is set again.
    afterRenderEffect(() => {
      if (this.editor.ready()) document.getElementById(this.editor.id)?.querySelector('input')?.focus();
    });
  }

  protected namesOf<T>(rows: readonly T[], name: keyof T): string {
    // Only the first three names are listed, so five rows end with " and 2 more" and three rows
    // get no ending.
    const more = rows.length > 3 ? ` and ${rows.length - 3} more` : '';
    return (
      rows
        .slice(0, 3)
        .map((row) => row[name])
        .join(', ') + more
    );
  }

  protected tellWhatIsMissing(): void {
    // Says nothing while the editor isn't ready, because the fields don't hold the service's
    // values yet.
    const missing = this.editor.ready() && checkForm(this.form.getRawValue());
    if (missing) void this.#notices.show(missing, 'Error');
  }

  /** Switches on "immediate" if both switches are off, because the chosen message wouldn't be saved otherwise. */
  protected tieMessage(): void {
    if (!this.form.value.serviceScheduledMessage) this.form.controls.serviceImmediateMessage.setValue(true);
  }

  protected toggleAvailable({ ServiceItemID: serviceId, ServiceAvailability }: OpenedItem): void {
    const avail = ServiceAvailability ? 0 : 1;
    this.service
      .toggleServiceItemAvailability({ serviceId, avail })
      .pipe(tap(() => this.editor.learn({ ServiceAvailability: avail })))
      .subscribe(this.#notices.outcome());
  }

  protected async deleteService({ ServiceItemID }: ServiceItem): Promise<void> {
    if (!(await this.#dialogs.confirm({ message: 'Delete this service?' }))) return;
    // The dialog closes only on success, so after an error the user still has the service in front
    // of them.
    this.service
      .removeServiceItem(ServiceItemID)
      .pipe(tap(() => this.dialog.close()))
      .subscribe(this.#notices.outcome());
  }

  /** The names of the icon and the picture on the server. Each is a promise if the file must be uploaded first. */
  #pictures({ iconMode, iconCustom, media, serviceMainImage }: ServiceItemFormModel) {
    // A picture that isn't in use counts as null, so a file left over from another mode isn't
    // uploaded. Both places are always filled, because `save` reads them by position.
    const shown = [iconMode === 'custom' ? iconCustom : null, media === 'image' ? serviceMainImage : null];
    return shown.map((picture) => this.#storedPicture(picture));
  }

  #open(id: number) {
    // The service is looked up in a fresh list, since the one passed to the dialog may be
    // outdated. The three other requests must stay in the order of the parameters of `openedItem`.
    // A service that no longer exists gives undefined, and if one request fails, the whole loading
    // fails.
    return forkJoin([
      this.service.getServiceItems().pipe(map((items) => items.find(({ ServiceItemID }) => ServiceItemID === id))),
      this.service.fetchAllServiceItemSubOptions(id),
      this.service.serviceGetTagFilterLines(id),
      this.service.getMessagesByCustomer(),
    ]).pipe(map(([item, ...parts]) => item && openedItem(item, ...parts)));
  }

  /** An error text if there is input that saving would lose. */
  #problem(values: ServiceItemFormModel): string {
    const stored = this.editor.stored();
    if (this.optionEditor()?.unfinished()) return 'Options: add the option that you have entered, or cancel it';
    // This concerns stored services only: a new one sends its family with the request, but an
    // update has no field for it.
    if (stored && values.newServiceFamily) return 'Families: add the family that you have chosen, or choose "None"';
    // `eventOf` gives null for a message without an event, so the schedule would be dropped
    // silently. A stored event whose message is unchanged still passes.
    if (values.serviceScheduledMessage && values.customerMessageId && !eventOf(values, this.#messages.rows(), stored))
      return 'Messages and alerts: this message has no schedule';
    return labelFilterValidation(values.tagFilterLines).message ?? bracketProblem(values.tagFilterLines);
  }
}
