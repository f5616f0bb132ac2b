import { Component, computed, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { MatTabsModule } from '@angular/material/tabs';
import { concatWith, EMPTY, forkJoin, NEVER } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { isOn } from '../../core/stored-values.model';
import { AdditionalFieldsComponent } from '../../labels/additional-fields.component';
import { LabelDraft } from '../../labels/label-draft';
import type { LabelValue } from '../../labels/label.model';
import { injectRoomWord } from '../../rooms/room-word';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { RowList } from '../../shared/forms/row-list';
import { PageComponent } from '../../shared/page/page.component';
import {
  type ExtensionLabel,
  type ExtensionLabels,
  type ExtensionSelectorOption,
  offeredSelectors,
  withAlternatives,
} from './extension-config.model';
import { ExtensionConfigService } from './extension-config.service';
import { ExtensionLabelsComponent, labelRowForm } from './extension-labels.component';

interface Loaded {
  labels: ExtensionLabels;
  options: ExtensionSelectorOption[];
  defaults: { room?: LabelValue[] };
}

type Row = ReturnType<ReturnType<typeof labelRowForm>['getRawValue']>;

/** The settings of the browser extension that imports buildings. */
@Component({
  selector: 'app-extension-config',
  imports: [AdditionalFieldsComponent, ExtensionLabelsComponent, formParts, MatTabsModule, PageComponent],
  template: `
    <app-page heading="Browser Extension Config" [loading]="editor.loading()">
      <form [formGroup]="form" [appForm]="editor">
        <section>
          <p>Select the labels to be used in the browser extension that imports buildings.</p>
          <p>
            Optionally, provide a selector for the element which will be used to fill in a default value (our team can
            help with this process). You will be able to manually select content from the page using the extension to
            override or add to these defauls values if any are found.
          </p>
          <mat-tab-group mat-stretch-tabs="false" animationDuration="0ms" preserveContent>
            <mat-tab label="Building Labels"
              ><app-extension-labels [list]="form.controls.building" [selectors]="selectors()"
            /></mat-tab>
            <mat-tab [label]="word() + ' Labels'"
              ><app-extension-labels [list]="form.controls.room" [selectors]="selectors()"
            /></mat-tab>
            <mat-tab label="TBD Unit Defaults">
              <p>What a unit has until its own values are known.</p>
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

  readonly form = new FormGroup({ building: new RowList(labelRowForm), room: new RowList(labelRowForm) });
  readonly defaults = new LabelDraft((loaded: Loaded) => loaded.defaults.room);
  readonly editor = new Editor({
    form: this.form,
    drafts: [this.defaults],
    // A save replaces everything, so it needs all three. Once they are there, the page keeps its own order.
    load: () =>
      forkJoin({
        labels: this.#service.getExtensionLabels(),
        options: this.#service.getSelectorOptions(),
        defaults: this.#service.getExtensionLabelDefaults(),
      }).pipe(concatWith(NEVER)),
    values: ({ labels, options }: Loaded) => ({
      building: rowsOf(labels.building, options),
      room: rowsOf(labels.room, options),
    }),
    save: ({ building, room }, stored) => {
      const selectedLabels = [building, room].flatMap((rows) => selected(rows, stored!.options));
      if (selectedLabels.length)
        return this.#service.saveExtensionLabels({ selectedLabels, labelDefaults: this.defaults.allValues() });
      void this.#notices.show('Please select at least label');
      return EMPTY;
    },
    saved: () => this.#notices.show('Extension Config Saved'),
  });
  readonly selectors = computed(() => offeredSelectors(this.editor.stored()?.options ?? []));
}

/** A row holds only the offered selector of each type: unticking it drops its alternatives too. */
const rowsOf = (labels: ExtensionLabel[] | undefined, options: ExtensionSelectorOption[]): Row[] =>
  (labels ?? []).map((label) => {
    const chosen = withAlternatives(label.selectorList ?? [], options);
    const selectorList = offeredSelectors(options)
      .map(({ selector }) => selector)
      .filter((one) => chosen.includes(one));
    return { label, extensionActive: isOn(label.extensionActive), selectorList };
  });

const selected = (rows: Row[], options: ExtensionSelectorOption[]): ExtensionLabel[] =>
  rows
    .filter(({ extensionActive }) => extensionActive)
    .map(({ label, extensionActive, selectorList: chosen }, tagOrder) => {
      const selectorList = withAlternatives(chosen, options);
      return { ...label!, extensionActive, tagOrder, selectorList, selector: selectorList.join(',') };
    });
