import { Component, inject } from '@angular/core';
import type { FormControl } from '@angular/forms';
import { map, type Observable } from 'rxjs';

import { injectOnNewest } from '../../../core/newest';
import { NoticeService } from '../../../core/notices/notice.service';
import { injectDialog } from '../../../shared/dialogs/dialog';
import { DialogComponent } from '../../../shared/dialogs/dialog.component';
import { required } from '../../../shared/forms/controls';
import { formParts } from '../../../shared/forms/form-parts';
import { checkSeen } from '../../../shared/forms/saved-meanwhile';
import { OwnSaveComponent } from '../../../shared/forms/own-save.component';
import { emptyOnceAdded } from '../../../shared/forms/next-entry';
import { LoadFailureComponent } from '../../../shared/lists/load-failure.component';
import { ProgressComponent } from '../../../shared/page/progress.component';
import type { SurveyQuestionGroup } from '../survey.model';
import { SurveyService } from '../survey.service';

/** The groups that the questions of all surveys can stand under. Each name is saved by itself. */
@Component({
  selector: 'app-survey-question-groups',
  imports: [DialogComponent, formParts, LoadFailureComponent, ProgressComponent, OwnSaveComponent],
  template: `
    <app-dialog heading="Question Groups" size="small" cancel="Close">
      <app-load-failure what="groups" [lists]="[groups]" />
      @if (groups.loading()) {
        <app-progress aria-label="Loading the groups" />
      }
      <div class="names">
        @for (group of groups.rows(); track group.surveyQuestionGroupId) {
          @let name = nameOf(group);
          <app-text-field label="Group Name" [control]="name" (keydown.enter)="edit(group)">
            <app-own-save fieldEnd label="Edit" [unsaved]="name.dirty" [disabled]="name.invalid" (save)="edit(group)" />
          </app-text-field>
        }
        <app-text-field label="New Group Name" [control]="newName" (keydown.enter)="add()">
          <app-own-save fieldEnd label="Add" [unsaved]="newName.valid" [disabled]="newName.invalid" (save)="add()" />
        </app-text-field>
      </div>
    </app-dialog>
  `,
  styles: '.names { display: grid; gap: 0.875rem; }',
})
export class SurveyQuestionGroupsComponent {
  readonly #notices = inject(NoticeService);
  readonly #onNewest = injectOnNewest();
  readonly #surveys = inject(SurveyService);
  readonly #names = new Map<number, FormControl<string | null>>();
  readonly dialog = injectDialog();

  protected readonly groups = this.#surveys.surveyQuestionGroups;
  protected readonly newName = required();

  constructor() {
    this.groups.clear();
    this.#surveys.getGroups();
  }

  protected nameOf({ surveyQuestionGroupId: id, groupName }: SurveyQuestionGroup): FormControl<string | null> {
    if (!this.#names.has(id)) this.#names.set(id, required()).get(id)!.setValue(groupName);
    return this.#names.get(id)!;
  }

  protected edit(group: SurveyQuestionGroup): void {
    const name = this.nameOf(group);
    if (name.invalid) return;
    const change = { groupName: name.value! };
    const isIt = (one: SurveyQuestionGroup) => one.surveyQuestionGroupId === group.surveyQuestionGroupId;
    const saving = this.#onNewest(this.groups.newest().pipe(map((groups) => groups.find(isIt))), (stored) => {
      checkSeen(group.groupName, change, group, stored);
      return this.#surveys.editGroup({ ...stored, ...change });
    });
    this.#save(saving, 'Survey Question Group edited', () => name.markAsPristine());
  }

  protected add(): void {
    if (this.newName.invalid) return;
    this.#save(
      this.#surveys.addGroup(this.newName.value!),
      'Survey Question Group added',
      emptyOnceAdded(this.newName),
    );
  }

  #save(saving: Observable<unknown>, notice: string, saved: () => void): void {
    saving.subscribe({
      next: () => {
        saved();
        void this.#notices.show(notice);
      },
      error: (failure: unknown) => {
        this.groups.renew();
        this.#notices.failed(failure);
      },
    });
  }
}
