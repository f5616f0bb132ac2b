/*
 * Edits which labels a browser extension fills in for buildings and rooms, and the default values
 * of new units. Three responses are loaded together as one config, from which two UsedLabels
 * drafts and a LabelDraft take their parts. The drafts' row lists are also the form's controls, so
 * tabs, form and drafts work on the same objects. A save collects its data from the drafts.
 */
import { Component, computed, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { MatTabsModule } from '@angular/material/tabs';
import { EMPTY, forkJoin } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { basedOn } from '../../core/requests/version.model';
import { AdditionalFieldsComponent } from '../../labels/additional-fields.component';
import { LabelDraft } from '../../labels/label-draft';
import { injectRoomWord } from '../../rooms/room-word';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { offeredSelectors } from './extension-config.model';
import { ExtensionConfigService } from './extension-config.service';
import { ExtensionLabelsComponent } from './extension-labels.component';
import { type ExtensionConfig, UsedLabels } from './used-labels';

/** Configures the browser extension that imports buildings from web pages. */
@Component({
  selector: 'app-extension-config',
  imports: [AdditionalFieldsComponent, ExtensionLabelsComponent, formParts, MatTabsModule],
  template: `
    <app-page heading="Browser Extension Config" [loading]="editor.loading()">
      <form [formGroup]="form" [appForm]="editor">
        <section>
          <p class="field-hint">{{ 'otherProgram' | fieldHint }}</p>
          <p>Select the labels to be used in the browser extension that imports buildings.</p>
          <p>
            Optionally, provide a selector for the element which will be used to fill in a default value (our team can
            help with this process). You will be able to manually select content from the page using the extension to
            override or add to these defauls values if any are found.
          </p>
          <mat-tab-group mat-stretch-tabs="false" animationDuration="0ms" preserveContent>
            <mat-tab label="Building Labels"
              ><app-extension-labels [list]="building.list" [selectors]="selectors()"
            /></mat-tab>
            <mat-tab [label]="word() + ' Labels'"
              ><app-extension-labels [list]="room.list" [selectors]="selectors()"
            /></mat-tab>
            <mat-tab label="TBD Unit Defaults">
              <p>New units get these values until you enter their own.</p>
              <div class="defaults"><app-additional-fields type="room" [skipBuilding]="true" [draft]="defaults" /></div>
            </mat-tab>
          </mat-tab-group>
        </section>
        <app-save-bar [editor]="editor" />
      </form>
    </app-page>
  `,
  styles: `
    p {
      max-width: 48rem;
      margin: 0.25rem 0 0.5rem;

      + p {
        color: var(--mat-sys-on-surface-variant);
      }
    }
    .defaults {
      padding-block: 1rem 0.25rem;
    }
  `,
})
export class ExtensionConfigComponent {
  readonly #service = inject(ExtensionConfigService);
  readonly #notices = inject(NoticeService);
  protected readonly word = injectRoomWord();

  /**
   * The kind picks the part of the loaded labels and prefixes the names of the draft's texts. A
   * tag 7 in both lists thus becomes "building 7" and "room 7" and doesn't clash.
   */
  readonly building = new UsedLabels('building');
  readonly room = new UsedLabels('room');
  readonly defaults = new LabelDraft((config: ExtensionConfig) => config.defaults.room);
  /**
   * These are the lists that the drafts own, not copies. Replacing one here would cut the draft
   * off from what the user enters.
   */
  readonly form = new FormGroup({ building: this.building.list, room: this.room.list });
  readonly editor = new Editor({
    form: this.form,
    derived: ['building', 'room'],
    drafts: [this.building, this.room, this.defaults],
    // forkJoin emits once all three requests have completed, because the drafts need the options
    // to work out the selectors of a label. If one request fails, the whole load fails. The keys
    // must match ExtensionConfig.
    load: () =>
      forkJoin({
        labels: this.#service.getExtensionLabels(),
        options: this.#service.getSelectorOptions(),
        defaults: this.#service.getExtensionLabelDefaults(),
      }),
    // The form values are ignored, since the drafts turn their rows into the format of the
    // request. basedOn gets the three responses one by one, as the object around them was built by
    // forkJoin.
    save: (_values, stored) => {
      // Contains only ticked labels, buildings first. Each list counts tagOrder from 0, so two
      // building labels and one room label get 0, 1, 0.
      const selectedLabels = [this.building, this.room].flatMap((labels) => labels.selected(stored!.options));
      if (selectedLabels.length)
        return this.#service.saveExtensionLabels(
          basedOn(Object.values(stored!), { selectedLabels, labelDefaults: this.defaults.allValues() }),
        );
      // Reached if no label is ticked in either list, even if unit defaults were changed. EMPTY
      // completes without a value, so nothing is sent.
      void this.#notices.show('Please select at least label');
      return EMPTY;
    },
    saved: () => this.#notices.show('Extension Config Saved'),
  });
  /**
   * Empty as long as nothing is loaded. Users see one selector per type here, and selected() adds
   * the alternatives again on a save.
   */
  readonly selectors = computed(() => offeredSelectors(this.editor.stored()?.options ?? []));
}
