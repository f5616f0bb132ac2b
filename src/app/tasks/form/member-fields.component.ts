/*
 * Builds the options of two multiple selects, for responsible people and for other members, with
 * one shared method. The option values are the same string keys that the controls hold, such as
 * "user 3", "tag 12" or `me`. The options are computed again when the staff, the labels, the
 * stored people or the selection change. The selection therefore feeds back into the lists, which
 * keeps chosen entries on offer when the filters would drop them.
 */
import { Component, computed, inject, input } from '@angular/core';
import type { FormControl } from '@angular/forms';

import { withRows } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import { UsersService } from '../../core/users.service';
import { injectLabels } from '../../labels/inject-labels';
import { choosableUsers } from '../../labels/label-values';
import { LabelValueType, ModuleId } from '../../labels/label.model';
import { controlValue } from '../../shared/fields/field';
import { formParts } from '../../shared/forms/form-parts';
import { personName } from '../task-texts';
import { isResponsible, type TaskUser } from '../task.model';
import { me } from './members';

type Controls = Record<'userRespIds' | 'userMemberIds', FormControl<string[]>>;

/** The fields for the people on a task. Besides users, they offer labels of the stay or room that name a user. */
@Component({
  selector: 'app-member-fields',
  imports: [formParts],
  host: { class: 'field-row' },
  template: `
    <app-select-field
      multiple
      class="long"
      label="Responsible Members"
      [control]="controls().userRespIds"
      [options]="responsible"
    />
    <app-select-field multiple class="long" label="Members" [control]="controls().userMemberIds" [options]="members" />
  `,
})
export class MemberFieldsComponent {
  readonly #users = inject(UsersService);
  readonly #userId = inject(LoginService).user.userId;
  readonly #labels = injectLabels(({ tagValueTypeId }) => tagValueTypeId === LabelValueType.user);

  readonly controls = input.required<Controls>();
  readonly of = input.required<'new task' | 'task' | 'template'>();
  /** The types of record whose labels are offered. */
  readonly modules = input<number[]>([ModuleId.stay, ModuleId.room]);
  /** The people on the stored task. */
  readonly fullUsers = input<TaskUser[]>();

  /**
   * The control is read inside `computed` because a required input has no value yet while the
   * fields of the class are initialized.
   */
  readonly #responsibleIds = controlValue(computed(() => this.controls().userRespIds));
  readonly #memberIds = controlValue(computed(() => this.controls().userMemberIds));
  /** The people who are selected now. They are always offered, even if their accounts are no longer active. */
  readonly #present = computed(() => {
    // The joined string lets signals compare by content: the same people in another order give an
    // equal string, and the options are not built again. A stored user 7 with the selection "user
    // 7" and "tag 12" gives "tag 12,user 7".
    const stored = (this.fullUsers() ?? []).map(({ userId }) => `user ${userId}`);
    return [...new Set([...stored, ...this.#responsibleIds(), ...this.#memberIds()])].sort().join();
  });

  protected readonly responsible = withRows(
    this.#users.staff,
    computed(() => this.#choices(true)),
  );
  protected readonly members = withRows(
    this.#users.staff,
    computed(() => this.#choices(false)),
  );

  constructor() {
    this.#users.get();
  }

  #choices(responsible: boolean): { value: string; text: string }[] {
    // An empty selection splits into one empty string, which equals no key and so keeps nothing
    // extra.
    const present = this.#present().split(',');
    const staff = this.#users.staff.rows();
    // In a new task the current user is left out here, because the option `me` already stands for
    // them. If their own key is selected, `present` brings them back below.
    const active = choosableUsers(staff, null).filter(
      ({ userId }) => this.of() !== 'new task' || userId !== this.#userId,
    );
    const users = staff
      .filter((user) => active.includes(user) || present.includes(`user ${user.userId}`))
      .map((user) => ({
        value: `user ${user.userId}`,
        text: personName(user) ? `${personName(user)}(${user.userName})` : user.userName,
      }));
    // A label is offered if it belongs to one of the wanted modules, or if it is already selected.
    const labels = this.#labels
      .rows()
      .filter(
        ({ tagId, moduleId }) => present.includes(`tag ${tagId}`) || moduleId.some((id) => this.modules().includes(id)),
      )
      .map(({ tagId, tagName }) => {
        // The stored person behind this label in the same role. Their user name is added to the
        // text, so a label "Host" resolved to the user "u5" reads "Host(u5)". One label can show
        // different users in the two fields.
        const named = this.fullUsers()?.find((user) => user.tagId === tagId && isResponsible(user) === responsible);
        return {
          value: `tag ${tagId}`,
          text: tagName + (named?.userId && named.userName ? `(${named.userName})` : ''),
        };
      });
    // Not offered for a stored task, whose people are converted by `memberKeys` into user and tag
    // keys only.
    const maker = { value: me, text: this.of() === 'template' ? 'The person who creates the task' : 'Me' };
    return [...(this.of() === 'task' ? [] : [maker]), ...users, ...labels];
  }
}
