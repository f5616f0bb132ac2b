/*
 * Checks the texts that the placeholder functions write and the lists that the filter functions
 * return. The texts are compared in a table of pairs, and the links for survey answers are
 * examined piece by piece. The tests of the lists share one set of groups, so they rely on the
 * functions leaving it unchanged, which the last test verifies.
 */
import { DateTime } from 'luxon';

import { blockGroups, filterList, hostGroups } from './placeholder-list';
import type { PlaceholderGroup } from './placeholder.model';
import { documentInputToken, quickAnswerLinks, rateTimeframe, rateToken, reportToken, withSubField } from './tokens';

const day = DateTime.utc(2024, 1, 31);

describe('placeholders in a text', () => {
  // Builds a new parameter on each call, because `reportToken` writes the text of a date back into
  // the object it gets.
  const parameter = (placeholder: string, parametertypeId: number, selectedvalue: unknown) => ({
    reportparameterId: 1,
    parametername: placeholder,
    placeholder,
    parametertypeId,
    selectedvalue,
  });
  // Starts from a choice without any period, so that each row names just the part it adds. A
  // `numberOfDays` of 0 counts as no period, as null does.
  const rate = (chosen: object) =>
    rateToken('[invoice.rate:_ratetypeId|_timeframe]', {
      ratetypeId: 4,
      timeframe: rateTimeframe({ latest: false, numberOfDays: null, date: null, ...chosen }),
    });
  const input = { type: 'file', uniqueId: 'id1', placeholder: 'Passport', required: true, redacted: true };

  // In the second row, `least` has the value 0 and is missing from the wanted text, and the list
  // [3, 5] becomes "3,5". For a condition, the detail goes behind the first field and not before
  // the last bracket, which here belongs to `[endif]`.
  it.each([
    [reportToken(7, []), '[report.7]'],
    [
      reportToken(7, [parameter('start', 8, day), parameter('least', 3, 0), parameter('unit', 10, [3, 5])]),
      '[report.7|start=2024-01-31:unit=3,5]',
    ],
    [rate({}), '[invoice.rate:4]'],
    [rate({ numberOfDays: 0 }), '[invoice.rate:4]'],
    [rate({ numberOfDays: 30 }), '[invoice.rate:4|30]'],
    [rate({ date: day }), '[invoice.rate:4|2024-01-31]'],
    [rate({ latest: true }), '[invoice.rate:4|LATEST]'],
    [withSubField('[label.agent]', 'email', 'Placeholder'), '[label.agent:email]'],
    [withSubField('[label.agent]', null, 'Placeholder'), '[label.agent]'],
    [withSubField('[if|label.agent] [endif]', 'email', 'Condition'), '[if|label.agent:email] [endif]'],
    [documentInputToken(input), '[input|file|id1|Passport|required|redacted]'],
    [documentInputToken({ ...input, required: false, redacted: false }), '[input|file|id1|Passport|optional]'],
  ])('creates %s', (written, wanted) => expect(written).toBe(wanted));

  it('colors the buttons for the worst and the best answer, and escapes HTML in their texts', () => {
    const response = [1, 3, 5].map((value) => ({ response: value, responseDescription: `<${value}` }));
    const choice = { surveyId: 2, questionId: 9, response, highResponse: 5 };
    const buttons = quickAnswerLinks({ ...choice, htmlButton: true });
    // The middle answer gives undefined, because the gray of the basic style is set with
    // `background` and the pattern looks for `background-color`.
    expect(buttons.map((button) => /background-color: (#\w+)/.exec(button)?.[1])).toEqual([
      '#f44336',
      undefined,
      '#009345',
    ]);
    expect(buttons[1]).toMatch(/>&lt;3<\/a>$/);
    expect(quickAnswerLinks({ ...choice, htmlButton: false })[0]).toBe(
      '[link.&quot;type&quot;:&quot;Quick Answer&quot;|2|9|1]',
    );
  });
});

describe('the list of placeholders', () => {
  const entry = (title: string, more = {}) => ({ title, value: `[${title}]`, ...more });
  const groups: PlaceholderGroup[] = [
    { title: 'Room', values: [entry('Number')] },
    { title: 'Option Fields', module: [1], values: [entry('Rate')] },
    { title: 'Labels', values: [entry('View', { module: [5], tagValueTypeId: 2 }), entry('Pet', { module: [1] })] },
    { title: 'Building Info', values: [entry('City', { module: [1] }), entry('Code')] },
    entry('Manual'),
  ];
  const titles = (list: PlaceholderGroup[]) => list.flatMap((group) => group.values ?? group).map(({ title }) => title);

  // For type 5, Option Fields is dropped by its own `module`, and Pet and City by theirs, while
  // Code and Manual have none and stay.
  it.each([
    [{ search: 'AT' }, ['Rate']],
    [{ search: '', module: 5 }, ['Number', 'View', 'Code', 'Manual']],
    [{ search: '', valueType: 2 }, ['View']],
  ])('with the conditions %j contains %j', (narrowing, wanted) =>
    expect(titles(filterList(groups, narrowing))).toEqual(wanted),
  );

  it('can be limited and regrouped without changing the shared list', () => {
    const before = structuredClone(groups);
    const hidden = hostGroups(groups, ['Option Fields', 'Room'], ['Labels', 'Building Info']);
    expect(titles(hidden)).toEqual(['Number', 'Include Options', 'Manual']);
    // This would also remove Number from the shared Room group if `hostGroups` had reused its
    // array.
    hidden[0]!.values!.pop();
    // View moves from Labels to Room, and Code is left out because it has no `module` that names
    // type 1.
    expect(titles(blockGroups(groups))).toEqual(['Number', 'View', 'Rate', 'City']);
    expect(groups).toEqual(before);
  });
});
