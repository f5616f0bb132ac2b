/*
 * Shows one record view in a form and sends it to the server as a new view or as a change. The
 * given data decides which: with a `customerrecordviewId` the editor works on a stored row,
 * without one it starts a new view. The service loads users, labels and statuses when the dialog
 * is created, and the choices and the company warning are computed from its lists. A save goes
 * through `Editor` to `#send`, and the draft that comes back closes the dialog.
 */
import { Component, computed, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { map } from 'rxjs';

import { withRows } from '../core/requests/loaded-list';
import { failsWith } from '../core/requests/newest';
import { refusalText } from '../core/notices/failure-text';
import { NoticeService } from '../core/notices/notice.service';
import { listedIds } from '../core/stored-values.model';
import { basedOn } from '../core/requests/version.model';
import { ModuleId } from '../labels/label.model';
import { injectDialog } from '../shared/dialogs/dialog';
import { preset, required } from '../shared/forms/controls';
import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';
import { editedRow } from '../shared/forms/edited-row';
import { byText } from '../shared/lists/by-text';
import { maySignIn } from '../shared/pickers/active-users';
import { type RecordView, type RecordViewDraft, viewStatuses } from './record-view.model';
import { RecordViewService } from './record-view.service';

type GivenView = Partial<RecordView & Omit<RecordViewDraft, 'onlycompanyrecords'>>;

/** The statuses of a view as the form needs them. Separate lists are preferred to the combined text. */
function formValues(view: GivenView) {
  // The order of the properties below matters: the spread replaces the parsed lists, and the last
  // two lines replace what the spread brought. So an `onlycompanyrecords` of 1 reaches the form as
  // true.
  const { available, byDefault, initial } = viewStatuses(view);
  return {
    statusFlag: available,
    defaultstatusFlag: byDefault,
    initialstatusFlag: initial,
    tagGroupId: listedIds(view.lnktaggroupids),
    tagId: listedIds(view.lnktagids),
    userIds: listedIds(view.lnkuserids),
    ...view,
    onlycompanyrecords: Boolean(view.onlycompanyrecords),
    status: Boolean(view.active),
  };
}

/** Creates a record view (result type 0) or changes one (result type 1). */
@Component({
  selector: 'app-record-view-form',
  imports: [formParts],
  templateUrl: './record-view-form.dialog.html',
})
export class RecordViewFormComponent {
  readonly #notices = inject(NoticeService);
  readonly service = inject(RecordViewService);
  readonly dialog = injectDialog<GivenView, { type: 0 | 1; data: RecordViewDraft }>();
  /**
   * Fields are initialised from top to bottom, so `dialog` must stay above this line and the next.
   * For a new view the id is undefined.
   */
  readonly #id = this.dialog.data.customerrecordviewId;
  readonly #given = formValues(this.dialog.data);

  readonly form = new FormGroup({
    recordViewName: required(),
    statusFlag: required<number[]>(),
    defaultstatusFlag: required<number[]>(),
    initialstatusFlag: required<number>(),
    tagGroupId: preset<number[]>([]),
    tagId: preset<number[]>([]),
    userIds: required<number[]>(),
    onlycompanyrecords: preset(true),
    status: preset(true),
  });
  readonly editor = new Editor({
    form: this.form,
    ...editedRow<GivenView>(
      () => (this.#id ? this.dialog.data : undefined),
      'customerrecordviewId',
      () => this.service.customerViews.newest(),
    ),
    values: formValues,
    save: (values, stored) => this.#send(values as RecordViewDraft, stored),
    saved: (data: RecordViewDraft) => {
      void this.#notices.show(`Record View ${this.#id ? 'updated' : 'created'} successfully`);
      this.dialog.close({ type: this.#id ? 1 : 0, data });
    },
  });
  readonly groups = withRows(this.service.labelList, () => this.service.tags.tagGroups);
  /**
   * `filter` returns a new array, so sorting it leaves the shared rows of the service in their
   * order.
   */
  readonly labels = withRows(this.service.labelList, () =>
    this.service.tags.tags
      .filter(({ moduleId }) => listedIds(moduleId).includes(ModuleId.stay))
      .sort(byText(({ tagName }) => tagName)),
  );
  /** A warning if the view would show all guests to users who belong to a company. */
  readonly beyondCompany = computed(() => {
    // An inactive view gives no warning. If two users are chosen and one of them has a
    // `companyId`, the text names that one; if none has, `names` is empty and so is the result.
    const { userIds, onlycompanyrecords, status } = this.editor.values();
    if (onlycompanyrecords || !status) return '';
    const chosen = this.service.userList.rows().filter((user) => user['companyId'] && userIds?.includes(user.userId));
    const names = chosen.map(({ userName }) => userName).join(', ');
    return names && `These users belong to a company, but this view shows them all guests: ${names}`;
  });
  /**
   * A user who may no longer sign in is still offered if the view already had them when the dialog
   * opened. Otherwise their saved id would have no entry in the list.
   */
  readonly users = withRows(this.service.userList, () =>
    this.service.userList
      .rows()
      .filter((user) => maySignIn(user) || this.#given.userIds.includes(user.userId))
      .map((user) => ({ value: user.userId, text: `${user.userName} - ${user.customerName}` })),
  );

  constructor() {
    this.service._getUsersList();
    this.service._getTagGroupsandTagsByCustomerId();
    this.service._getCustomerStatuses();
  }

  /**
   * The form has no control for the id, so it is added here for a change. The reply of the server
   * is replaced by the draft that was sent, which is what `saved` receives.
   */
  #send(values: RecordViewDraft, stored: object | undefined) {
    const view = this.#id ? { ...values, customerrecordviewId: this.#id } : values;
    return (
      this.#id ? this.service._updateRecordViews(basedOn(stored, view)) : this.service._saveRecordViews(view)
    ).pipe(
      map(() => view),
      failsWith((failure) => refusalText('Error:Please try again.', failure)),
    );
  }
}
