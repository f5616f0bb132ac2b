/*
 * Draws select fields that work directly on controls of the message form, which the parent passes
 * in. The component keeps no values of its own: the choices come from the services, from constants
 * and from computed lists. Two of those lists depend on the context, namely the send limits on
 * whether the message is automatic, and the assignments on the customer's word for a room.
 */
import { Component, computed, inject, input } from '@angular/core';

import { TranslationService } from '../../core/translation.service';
import { MessageSendLimit } from '../../guest-messages/stored-message.model';
import { formParts } from '../../shared/forms/form-parts';
import { TaskTemplateService } from '../../tasks/task-template.service';
import { CustomerMessageService } from '../customer-message.service';
import { noOrYes } from '../template-lists.model';
import type { MessageForm } from './message-controls';

/** The fields for who may send a message to guests, to which guests, and how often. */
@Component({
  selector: 'message-guest-options',
  imports: [formParts],
  template: `
    @let fields = form().controls;
    <div class="field-row">
      <app-select-field
        label="Departments"
        hint="If you choose no department, everybody may send the message."
        multiple
        optionValue="refDepartmentid"
        optionText="Description"
        [control]="fields.departmentIds"
        [options]="meta().departments"
      />
      <app-select-field label="Send Limit" [control]="fields.sentAfterManual" [options]="limits()" />
      <app-select-field
        label="Reminder Task"
        none="None"
        optionValue="tasktemplateId"
        optionText="templatename"
        [control]="fields.tasktemplateId"
        [options]="taskTemplates"
      />
    </div>
    <div class="field-row">
      <app-select-field
        [label]="roomWord() + ' Assignment'"
        [control]="fields.guestassignedstatusId"
        [options]="assignments()"
      />
      <app-select-field
        label="Audience"
        optionValue="guestinstancetypeId"
        optionText="Description"
        [control]="fields.guestinstancetypeId"
        [options]="meta().guestInstanceTypes"
      />
      <app-select-field label="International Mobile Numbers" [control]="fields.sendInternational" [options]="noOrYes" />
    </div>
  `,
})
export class GuestOptionsComponent {
  readonly #words = inject(TranslationService);
  protected readonly meta = inject(CustomerMessageService).meta;
  protected readonly taskTemplates = inject(TaskTemplateService).templateList;

  readonly form = input.required<MessageForm>();
  readonly automatic = input.required<boolean>();

  protected readonly noOrYes = noOrYes;
  /**
   * Falls back to "Room" if the translation is missing, and also if it is empty.
   */
  protected readonly roomWord = computed(() => this.#words.items['roomAlt'] || 'Room');
  /**
   * An automatic message is offered four limits, any other message also "No limit". Taking the
   * option away doesn't change a value that was chosen before, so `setLimitVal` has to clear it in
   * the control when a message becomes automatic.
   */
  protected readonly limits = computed(() => [
    { value: MessageSendLimit.perStay, text: 'One per stay' },
    { value: MessageSendLimit.perDay, text: 'One per day' },
    ...(this.automatic() ? [] : [{ value: MessageSendLimit.none, text: 'No limit' }]),
    { value: MessageSendLimit.perGuest, text: 'One per Guest' },
    { value: MessageSendLimit.perAddress, text: 'One per Email/Phone' },
  ]);
  /**
   * The texts follow the room word. Without a translation, value 2 reads "Unassigned (Room 0)" and
   * value 3 reads "Assigned (Room not 0)".
   */
  protected readonly assignments = computed(() => [
    { value: 1, text: 'Any' },
    { value: 2, text: `Unassigned (${this.roomWord()} 0)` },
    { value: 3, text: `Assigned (${this.roomWord()} not 0)` },
  ]);
}
