/*
 * Prepares the form for one schedule, its summary in words, and the fields for its start and end.
 * A snapshot of the group is the source for the computed values: it decides which of two
 * alternative ways of entering a setting stay visible, and it is passed with looked-up names to
 * scheduleWords. The start and end share one description, built from control names that differ
 * only in their prefix. The component changes nothing itself; edits go through the controls.
 */
import { Component, computed, inject, input } from '@angular/core';

import { LoginService } from '../../../core/session/login.service';
import { dayText } from '../../../shared/dates/days';
import { formParts } from '../../../shared/forms/form-parts';
import { timeTriggerNameMap } from '../form/field-names';
import { RuleForm } from '../form/rule-form';
import { withChosen } from '../form/rule-lookups';
import { hasInterval, isDynamic, isStatic, type TimeTriggerGroup } from '../form/time-trigger-form';
import { scheduleWords } from '../../schedule-words';
import { ConfigurationsComponent } from '../parts/configurations.component';
import { PartNotesComponent } from '../parts/part-notes.component';
import { QueryFieldComponent } from '../parts/query-field.component';

/**
 * The keys are prefixes of control names, as in startdatefieldId. With "as const" they keep their
 * literal types, so TypeScript can check the names built from them.
 */
const edges = [
  { key: 'start', name: 'Start' },
  { key: 'end', name: 'End' },
] as const;

/** The form for a schedule: how often the rule runs, and during which period. */
@Component({
  selector: 'app-time-trigger',
  imports: [ConfigurationsComponent, formParts, PartNotesComponent, QueryFieldComponent],
  templateUrl: './time-trigger.component.html',
  styleUrl: './_step.scss',
})
export class TimeTriggerComponent {
  protected readonly form = inject(RuleForm);
  protected readonly names = timeTriggerNameMap;
  /**
   * Makes the name of the zone readable: "America/New_York" becomes "America/New York". Without a
   * zone it is undefined.
   */
  protected readonly zone = inject(LoginService).user.timeZone?.replaceAll('_', ' ');

  readonly group = input.required<TimeTriggerGroup>();

  /**
   * Raw values are not signals, so form.changes() is read first to renew the snapshot after each
   * edit.
   */
  protected readonly trigger = computed(() => (this.form.changes(), this.group().getRawValue()));
  /** Some settings can be entered in two ways. Once the user starts with one way, the other is hidden. */
  protected readonly shows = computed(() => {
    // While neither way is started, both are shown. Once days are chosen without an interval, the
    // interval is hidden. If a trigger has both, the interval stays visible and the days are
    // hidden. Static and dynamic dates exclude each other in the same way, but a trigger with both
    // shows both.
    const trigger = this.trigger();
    return {
      interval: hasInterval(trigger) || !trigger.intervaldays?.length,
      days: !hasInterval(trigger),
      static: isStatic(trigger) || !isDynamic(trigger),
      dynamic: isDynamic(trigger) || !isStatic(trigger),
    };
  });
  protected readonly words = computed(() => {
    const [trigger, { lookups }] = [this.trigger(), this.form];
    const interval = lookups
      .meta()
      .refintervaltimetype.find((unit) => unit.intervaltimetypeId === trigger.intervaltimetypeId);
    // The spread must come first, because the static dates after it replace the date values with
    // text. A missing date stays empty and is not passed to dayText.
    return scheduleWords({
      ...trigger,
      intervalName: interval?.intervaltimetypename,
      startName: lookups.nameOf({ fieldId: trigger.startdatefieldId, labelId: trigger.startdatelabelId }),
      endName: lookups.nameOf({ fieldId: trigger.enddatefieldId, labelId: trigger.enddatelabelId }),
      startdatestatic: trigger.startdatestatic && dayText(trigger.startdatestatic),
      enddatestatic: trigger.enddatestatic && dayText(trigger.enddatestatic),
    });
  });
  protected readonly edges = computed(() => {
    const [trigger, { controls }, { lookups }] = [this.trigger(), this.group(), this.form];
    // An edge is set by a field or by a label, and either id is enough.
    const hasStart = trigger.startdatefieldId ?? trigger.startdatelabelId;
    const hasEnd = trigger.enddatefieldId ?? trigger.enddatelabelId;
    // A start without an end and without chosen days means a single run. In that case the end
    // field shows a hint on how to repeat the rule.
    const isOnce = hasStart && !hasEnd && !trigger.intervaldays?.length;
    // Recognised by the name of the field, so the hint depends on that exact spelling.
    const isBirthday = lookups.field(trigger.startdatefieldId)?.workflowenginefieldname === 'Birthday';
    const repetition = isBirthday ? 'Without an end, it runs every year' : 'Choose an end to repeat the rule';
    return edges.map(({ key, name }) => {
      const [field, label, offset] = [
        controls[`${key}datefieldId`],
        controls[`${key}datelabelId`],
        controls[`${key}dateoffset`],
      ];
      // The label name is shown as a suggestion only until the user chooses a label.
      const meant = label.value ? null : trigger[`${key}datelabelName`];
      // The sign of the offset doesn't matter: -2 and 2 both add the "s", while 1, 0 and an empty
      // offset do not.
      const plural = Math.abs(offset.value ?? 0) > 1 ? 's' : '';
      return {
        name,
        field,
        label,
        offset,
        fieldHint: key === 'end' && isOnce ? repetition : '',
        unit: controls[`${key}DateOffsetTypeId`],
        fields: withChosen(lookups.dateFields(), lookups.field(field.value), 'workflowenginefieldId'),
        labels: withChosen(lookups.dateLabels(), lookups.label(label.value), 'tagId'),
        units: lookups
          .meta()
          .refoffsettype.map((unit) => ({ value: unit.offsetTypeId, text: unit.offsetTypeName + plural })),
        hint: meant ? `The template suggests: ${meant}` : '',
      };
    });
  });
}
