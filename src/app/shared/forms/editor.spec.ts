/*
 * Runs an `Editor` with a form of two fields through loading, typing, saving, refusals and newer
 * versions of its record. Most tests get the editor from `open`, enter text with its `type`,
 * answer the save themselves and compare what was sent, shown and reported. `TestBed.tick()` lets
 * a changed signal reach the editor, and `vi.waitFor` lets a save get past its asynchronous steps
 * before the test answers it. The last group works with `leave`, by which a field saves itself.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormControl, FormGroup } from '@angular/forms';
import { BehaviorSubject, defer, EMPTY, type Observable, of, Subject, throwError } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { ChangedMeanwhile } from '../../core/requests/version.model';
import { checkBoxes, typedInto } from '../fields/field';
import { EditPanelComponent } from '../lists/edit-panel.component';
import { optional, required } from './controls';
import { Editor, type EditorOptions } from './editor';
import { FieldEditor } from './field-editor';
import { panelEditor } from './panel-editor';

interface Person {
  name: string | null;
  city?: string | null;
}

type Options = Partial<EditorOptions<FormGroup, Person, unknown>>;

/**
 * `sent` records the values of each save in order, and `reply` is called anew for each, so that a
 * test can refuse one save and accept the next. The options are spread last and can replace the
 * defaults.
 */
function open(options: Options = {}, reply: () => Observable<unknown> = () => of({})) {
  const failed = vi.fn();
  TestBed.configureTestingModule({ providers: [{ provide: NoticeService, useValue: { failed } }] });
  const form = new FormGroup({ name: required(), city: optional() });
  const sent: Person[] = [];
  const save = (values: Person) => (sent.push(values), reply());
  const captions = () => ({ city: 'City' });
  // Until `leave` is called, it does what every `Editor` does.
  const editor = TestBed.runInInjectionContext(() => new FieldEditor({ form, save, captions, ...options }));
  TestBed.tick();
  // A value set by code leaves a control pristine, so the helper marks it as dirty first, as
  // typing would. Listeners to the new value then already see a dirty control.
  const type = (field: keyof Person, text: string) => {
    form.controls[field].markAsDirty();
    form.controls[field].setValue(text);
  };
  return { editor, form, sent, failed, type };
}

it('saves nothing over a record that did not load, and loads it on the next try', async () => {
  const answers = [throwError(() => 'Server away'), of({ name: 'Ann' })];
  const { editor, form, sent, type } = open({ load: () => defer(() => answers.shift()!) });
  type('name', 'Bea');
  await editor.save();
  expect([editor.failure(), sent]).toEqual(['Server away', []]);
  editor.reload();
  TestBed.tick();
  expect([editor.failure(), form.value.name, editor.changed()]).toEqual(['', 'Ann', false]);
});

it('saves a new record each time after a stored one was open in the same form', async () => {
  const opened = signal<Person | undefined>(undefined);
  const { editor, sent, failed, type } = open({ load: () => opened() && of(opened()) });
  // Each round shows the stored record and leaves it again before typing. Anything left over from
  // Ann would be sent as the city 'Oslo' instead of null.
  for (const name of ['Bea', 'Cleo']) {
    opened.set({ name: 'Ann', city: 'Oslo' });
    TestBed.tick();
    opened.set(undefined);
    TestBed.tick();
    type('name', name);
    await editor.save();
  }
  expect(failed).not.toHaveBeenCalled();
  expect(sent).toEqual([
    { name: 'Bea', city: null },
    { name: 'Cleo', city: null },
  ]);
});

it('saves twice in a row without `load`, although the page that shows the record was closed meanwhile', async () => {
  const shown = signal<Person | undefined>({ name: 'Ann', city: 'Oslo' });
  const { editor, sent, failed, type } = open({ shown });
  for (const name of ['Bea', 'Cleo']) {
    type('name', name);
    await editor.save();
    // The first round takes the record away between the two saves; a save that took this for a
    // removal would refuse 'Cleo'.
    shown.set(undefined);
    TestBed.tick();
  }
  expect(failed).not.toHaveBeenCalled();
  expect(sent.map(({ name }) => name)).toEqual(['Bea', 'Cleo']);
});

it('is on its way only once the user has been asked what a save has to know', async () => {
  let answerQuestion = (_may: boolean) => {};
  const prepare = () => new Promise<boolean>((done) => (answerQuestion = done));
  const reply = new Subject<unknown>();
  const { editor, sent, type } = open({ prepare }, () => reply);
  type('name', 'Ann');
  const saved = editor.save();
  await vi.waitFor(() => expect(editor.saving()).toBe(true));
  expect(editor.isSent()).toBe(false);
  answerQuestion(true);
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  expect(editor.isSent()).toBe(true);
  reply.next({});
  reply.complete();
  await saved;
});

it('says so if the page was left before the question about a change could appear', async () => {
  // Called only for the test module and its `failed` mock; the pages below create their own
  // editors.
  const { failed } = open();
  let answerQuestion = (_may: boolean) => {};
  @Component({ template: '' })
  class StayPage {
    readonly form = new FormGroup({ name: required() });
    readonly editor = new Editor({
      form: this.form,
      prepare: () => new Promise<boolean>((done) => (answerQuestion = done)),
    });
  }
  // Both rounds share the mock, so the count runs on: the answer `false` adds no notice on an open
  // page, and one after the page is destroyed.
  for (const [isLeft, notices] of [
    [false, 0],
    [true, 1],
  ] as const) {
    const page = TestBed.createComponent(StayPage);
    page.componentInstance.form.setValue({ name: 'Ann' });
    const saved = page.componentInstance.editor.save();
    await vi.waitFor(() => expect(page.componentInstance.editor.saving()).toBe(true));
    if (isLeft) page.destroy();
    answerQuestion(false);
    await saved;
    expect(failed).toHaveBeenCalledTimes(notices);
  }
});

it('lets the user leave without a question during a save only if nothing newer would be lost', async () => {
  const reply = new Subject<unknown>();
  const { editor, sent, type } = open({ load: () => of({ name: 'Ann' }) }, () => reply);
  type('name', 'Bea');
  void editor.save();
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  const seen = [editor.isSent()];
  type('name', 'Beate');
  seen.push(editor.isSent());
  // A second save will follow the first one.
  void editor.save();
  seen.push(editor.isSent());
  type('name', '');
  seen.push(editor.isSent());
  // In order: 'Bea' is on its way; 'Beate' is newer and not handed over; the second `save` covers
  // it; the emptied name is newer again and, being required, can't be saved.
  expect(seen).toEqual([true, false, true, false]);
});

it('saves once at a time, only what is valid, and keeps the input unsaved when that fails', async () => {
  let answer = new Subject<unknown>();
  const { editor, sent, failed, type } = open({}, () => answer);
  // Two spaces pass `Validators.required`; `notBlank` is the rule that makes them invalid.
  type('name', '  ');
  await editor.save();
  expect(sent).toEqual([]);

  type('name', 'Ann');
  const both = Promise.all([editor.save(), editor.save()]);
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  answer.error('Refused');
  await both;
  expect([sent.length, failed.mock.calls, editor.changed()]).toEqual([1, [['Refused', editor]], true]);

  // A `BehaviorSubject` answers at once but doesn't complete here, so the save has to end with the
  // first value.
  answer = new BehaviorSubject<unknown>({});
  await editor.save();
  expect([sent.length, editor.changed()]).toEqual([2, false]);
});

it('withdraws the error of a failed save before the notice that the next one has succeeded', async () => {
  let answer = new Subject<unknown>();
  const { editor, sent, failed, type } = open({}, () => answer);
  const withdraw = vi.fn();
  failed.mockReturnValue(withdraw);
  type('name', 'Ann');
  const refused = editor.save();
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  answer.error('Refused');
  await refused;

  answer = new Subject();
  const saved = editor.save();
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  expect(withdraw).not.toHaveBeenCalled();
  answer.next({});
  // Checked right after the answer, without a pause, so the old error is gone before code that
  // awaits `saved` goes on.
  expect(withdraw).toHaveBeenCalled();
  await saved;
});

it.each([
  ['a new record', {}],
  ['a stored one that lacks a field', { load: () => of({ name: null, city: 'Oslo' }) }],
])('counts what is typed as input of %s until it is taken back', (_what, options: Options) => {
  const { editor, form, type } = open(options);
  // Initial values of a new record may arrive late.
  form.controls.city.setValue('Oslo');
  TestBed.tick();
  const seen = (['name', 'city'] as const).map((field) => {
    const start = form.controls[field].value ?? '';
    // Types the start, a longer text and the start again. In the new record, `name` goes '', '7',
    // '' and `city` goes 'Oslo', 'Oslo7', 'Oslo'. The null that `name` holds at first has to equal
    // the empty text.
    return [start, `${start}7`, start].map((text) => (type(field, text), editor.changed()));
  });
  expect(seen).toEqual([
    [false, true, false],
    [false, true, false],
  ]);
  // The value is back at its start, but the control is still dirty and has an error other than
  // `required`, so `isUnread` counts it.
  form.controls.city.setErrors({ matDatepickerParse: true });
  expect(editor.changed()).toBe(true);
});

it('compiles with a misspelt control, which would stay empty, only if an option gives its value', () => {
  TestBed.configureTestingModule({ providers: [{ provide: EditPanelComponent, useValue: {} }] });
  const form = new FormGroup({ name: required(), town: optional() });
  const load = () => of<Person>({ name: 'Ann', city: 'Oslo' });
  const editors = [
    // @ts-expect-error A person has no field `town`.
    () => new Editor({ form, load }),
    // @ts-expect-error The same in a panel.
    () => panelEditor({ form, load }),
    () => new Editor({ form, load, values: ({ name, city }) => ({ name, town: city }) }),
  ];
  const shown = editors.map((create) => {
    TestBed.runInInjectionContext(create as () => unknown);
    TestBed.tick();
    return form.value;
  });
  expect(shown).toEqual([
    { name: 'Ann', town: null },
    { name: 'Ann', town: null },
    { name: 'Ann', town: 'Oslo' },
  ]);
});

it('takes the word of a page that marks a form as changed beside its fields', () => {
  const editor = TestBed.runInInjectionContext(() => new Editor({ form: new FormGroup({}) }));
  TestBed.tick();
  editor.form.markAsDirty();
  expect(editor.changed()).toBe(true);
});

it('leaves half a name that is typed into a picker while a save is on its way', async () => {
  const answer = new Subject<unknown>();
  const { editor, form, sent, type } = open({}, () => answer);
  type('name', 'Ann');
  const saving = editor.save();
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  type('city', 'Bo');
  // This control is outside the form and isn't marked as dirty here, so the `true` expected for it
  // below has to come from the code under test.
  const embedded = new FormControl('');
  typedInto.set(new Set([form.controls.city, embedded]));
  answer.next({});
  await saving;
  expect([form.controls.name, form.controls.city, embedded].map(({ dirty }) => dirty)).toEqual([false, true, true]);
});

it('draws what its page shows of the form anew, also where no key or click has set it', async () => {
  @Component({ template: '{{ form.value.name }}' })
  class SignerPage {
    readonly form = new FormGroup({ name: required() });
    readonly editor = new Editor({ form: this.form, save: () => EMPTY });
  }
  const page = TestBed.createComponent(SignerPage);
  await page.whenStable();
  // The value comes from code, and the template reads no signal, so the editor has to see to it
  // that the page is drawn again.
  page.componentInstance.form.controls.name.setValue('Ann');
  await page.whenStable();
  expect(page.nativeElement.textContent).toBe('Ann');
});

describe('a version that a colleague has saved', () => {
  // After the title come the user's entry, the colleague's city, the city then shown and the
  // caption that clashes. The record starts with 'Oslo', so entering 'Oslo' is no change. A clash
  // needs two changes that differ.
  it.each([
    ['changes what the user has left alone', 'Oslo', 'Bergen', 'Bergen', ''],
    ['leaves what the user has entered', 'Bodø', 'Oslo', 'Bodø', ''],
    ['clashes where both have changed a field', 'Bodø', 'Bergen', 'Bodø', 'City'],
    ['agrees with what the user has entered', 'Bergen', 'Bergen', 'Bergen', ''],
    ['empties a field', 'Oslo', null, null, ''],
  ])('%s', (_what, entered, newer, shown, clashes) => {
    const version = signal<Person>({ name: 'Ann', city: 'Oslo' });
    const { editor, form, type } = open({ shown: version, load: () => EMPTY });
    type('city', entered);
    // Each round sets a new object with the same content, which the signal passes on again. The
    // second telling must neither end a clash nor bring one about.
    for (let told = 0; told < 2; told++) {
      version.set({ name: 'Ann', city: newer });
      TestBed.tick();
      expect([form.value.city, editor.clashes()]).toEqual([shown, clashes]);
    }
    editor.takeStored();
    // Only a clash is settled with the colleague's city; in the row where just the user has
    // changed it, 'Bodø' stays although the record holds 'Oslo'.
    expect([form.value.city, editor.clashes()]).toEqual([clashes ? newer : shown, '']);
  });

  it.each([
    ['half a name', (city: FormControl) => city.setErrors({ unpicked: 'Several entries fit' })],
    ['a name that fits', (city: FormControl) => typedInto.set(new Set([city]))],
  ])('leaves %s in a picker, whose value is still the old one', (_what, typeInto) => {
    const version = signal<Person>({ name: 'Ann', city: 'Oslo' });
    const { editor, form } = open({ shown: version, load: () => EMPTY });
    // `isUnread` counts an error only on a dirty control, so the first case needs this; for the
    // second, being in `typedInto` is enough.
    form.controls.city.markAsDirty();
    typeInto(form.controls.city);
    version.set({ name: 'Bea', city: 'Bergen' });
    TestBed.tick();
    expect([form.value, editor.clashes()]).toEqual([{ name: 'Bea', city: 'Oslo' }, 'City']);
    editor.takeStored();
    expect(form.value.city).toBe('Bergen');
  });

  it.each([
    ['is no reason to ask the same question again', false, 1],
    ['leaves it to be asked again once the user has typed on', true, 2],
  ])('%s', async (_what, typesOn, questions) => {
    let stored: Person = { name: 'Ann', city: 'Oslo' };
    const asked: (() => void)[] = [];
    const prepare = () => new Promise<true>((done) => asked.push(() => done(true)));
    const { editor, sent, type } = open({ load: () => of(stored), prepare });
    type('name', 'Bea');
    const saved = editor.save();
    await vi.waitFor(() => expect(asked).toHaveLength(1));
    stored = { name: 'Ann', city: 'Bergen' };
    if (typesOn) type('name', 'Beate');
    asked[0]!();
    if (typesOn) await vi.waitFor(() => expect(asked).toHaveLength(2));
    asked[1]?.();
    await saved;
    expect([asked.length, sent]).toEqual([questions, [{ name: typesOn ? 'Beate' : 'Bea', city: 'Bergen' }]]);
  });

  it('is not the user’s own entry that the server has trimmed', async () => {
    let stored: Person = { name: 'Ann', city: 'Oslo' };
    const { editor, sent, type } = open({ load: () => of(stored) });
    type('city', 'Bodø ');
    await editor.save();
    // The save sent 'Bodø ' with a space. Taken for a colleague's change, the trimmed text would
    // clash with 'Bergen' below.
    stored = { name: 'Ann', city: 'Bodø' };
    type('city', 'Bergen');
    await editor.save();
    expect([sent.length, editor.clashes()]).toEqual([2, '']);
  });

  it('is asked for before a save, which replaces an entry only once the user was told', async () => {
    let stored: Person = { name: 'Ann', city: 'Oslo' };
    const { editor, sent, type } = open({ load: () => of(stored) });
    type('city', 'Bodø');
    stored = { name: 'Anne', city: 'Bergen' };
    await editor.save();
    expect([sent, editor.clashes()]).toEqual([[], 'City']);
    // The first save only named the clash. This one comes after the user was told, so it sends
    // 'Bodø' together with the new 'Anne'.
    await editor.save();
    expect([sent, editor.clashes()]).toEqual([[{ name: 'Anne', city: 'Bodø' }], '']);
  });

  it('is unknown to who has pressed "Save" before the page showed it', async () => {
    const [version, question] = [signal<Person>({ name: 'Ann', city: 'Oslo' }), new Subject<Person>()];
    const { editor, sent, type } = open({ shown: version, load: () => question });
    type('city', 'Bodø');
    const saved = editor.save();
    // The new version arrives after "Save" was pressed but before the load has answered, so the
    // clash that appears meanwhile must not count as known to the user.
    version.set({ name: 'Ann', city: 'Bergen' });
    TestBed.tick();
    question.next({ name: 'Ann', city: 'Bergen' });
    question.complete();
    await saved;
    expect([sent, editor.clashes()]).toEqual([[], 'City']);
  });

  it('is laid under the change where the page still holds an old row', async () => {
    // One `Subject` answers the first load and later the load before the save. It repeats nothing,
    // so the save must already be listening when 'Bodø' comes.
    const answer = new Subject<Person>();
    const row = signal<Person>({ name: 'Ann', city: 'Oslo' });
    const { editor, form, sent, type } = open({ row, load: () => answer });
    expect([form.value.city, editor.loading()]).toEqual(['Oslo', false]);
    answer.next({ name: 'Ann', city: 'Bergen' });
    expect(form.value.city).toBe('Bergen');
    type('name', 'Bea');
    const saving = editor.save();
    answer.next({ name: 'Ann', city: 'Bodø' });
    await saving;
    expect(sent).toEqual([{ name: 'Bea', city: 'Bodø' }]);
  });

  it.each(['load', 'row', 'shown'] as const)(
    'is not brought back by a save after the colleague has removed the record (of a %s)',
    async (from) => {
      const ann: Person = { name: 'Ann', city: 'Oslo' };
      let stored: Person | undefined = from === 'load' ? ann : undefined;
      // `load` stands after the computed key, so in the case 'load' it replaces `() => ann`, and
      // Ann comes from `stored` until she is removed.
      const { editor, sent, failed, type } = open({ [from]: () => ann, load: () => of(stored) });
      type('city', 'Bodø');
      stored = undefined;
      await editor.save();
      expect([sent, editor.changed()]).toEqual([[], true]);
      expect(failed).toHaveBeenCalledOnce();
    },
  );

  it('is none where the server has stored 0 for a check box that nobody had touched', async () => {
    let stored: Person = { name: 'Ann' };
    const { editor, form, sent, type } = open({ load: () => of(stored) });
    checkBoxes.add(form.controls.city);
    type('name', 'Bea');
    await editor.save();
    // The form sent null for the city. Without the entry in `checkBoxes`, this '0' could pass for
    // a colleague's change and clash with '1'.
    stored = { name: 'Bea', city: '0' };
    type('city', '1');
    await editor.save();
    expect([sent.length, editor.clashes()]).toEqual([2, '']);
  });

  it('is laid under the change also where it came while that was on its way', async () => {
    let stored: Person = { name: 'Ann', city: 'Oslo' };
    const { editor, sent, type } = open({ load: () => of(stored) }, () => {
      // The first attempt finds 'Oslo', stores the colleague's city and is refused; the second
      // finds 'Bergen' and succeeds. One call of `save` makes both attempts.
      if (stored.city === 'Bergen') return of({});
      stored = { name: 'Ann', city: 'Bergen' };
      return throwError(() => new ChangedMeanwhile());
    });
    type('name', 'Bea');
    await editor.save();
    expect([sent.at(-1), editor.changed()]).toEqual([{ name: 'Bea', city: 'Bergen' }, false]);
  });
});

describe('a field that saves itself', () => {
  /** The test must give each answer itself. */
  function field() {
    const answers: Subject<unknown>[] = [];
    let stored: Person = { name: 'Ann', city: '0' };
    const opened = open({ load: () => of(stored) }, () => (answers[answers.length] = new Subject<unknown>()));
    const leave = (city: string) => {
      opened.type('city', city);
      return opened.editor.leave();
    };
    const answer = async (reply: 'yes' | 'no') => {
      // Needs a save that has been sent: called right after `leave`, it relies on the request
      // having gone out without a delay.
      const { city } = opened.sent.at(-1)!;
      if (reply === 'no') answers.at(-1)!.error('Refused');
      else {
        // Stored before the answer goes out, so that a load that follows the answer finds the
        // saved city.
        stored = { name: 'Ann', city };
        answers.at(-1)!.next({});
      }
      // A timeout lets the pending promise steps run first, so a save that was waiting is sent
      // before the test goes on.
      await new Promise((resolve) => setTimeout(resolve));
    };
    return { ...opened, answer, leave, colleague: (city: string) => (stored = { name: 'Ann', city }) };
  }
  const cities = (sent: Person[]) => sent.map(({ city }) => city);

  it('ends as it was left last, however slowly the answers come', async () => {
    const { form, sent, answer, leave } = field();
    void leave('1');
    void leave('0');
    void leave('1');
    await answer('yes');
    // After '1' was saved, the last entry is '1' too, so neither '0' nor a second '1' is sent.
    expect([form.value.city, cities(sent)]).toEqual(['1', ['1']]);
    void leave('0');
    void leave('2');
    await answer('yes');
    await answer('yes');
    expect([form.value.city, cities(sent)]).toEqual(['2', ['1', '0', '2']]);
  });

  it('stays as it was put back while it was being saved, although the page hears of that save first', async () => {
    const stored = signal<Person>({ name: 'Ann', city: '0' });
    const answers = [new Subject<unknown>(), of({})];
    const { editor, form, sent, type } = open({ shown: stored }, () => answers.shift()!);
    const [first] = answers as [Subject<unknown>];
    for (const city of ['1', '0']) {
      type('city', city);
      void editor.leave();
    }
    // The page reports '1' while the form is back at '0'. This is the editor's own save, not a
    // colleague's change, and '0' still has to follow it.
    stored.set({ name: 'Ann', city: '1' });
    TestBed.tick();
    expect(editor.clashes()).toBe('');
    first.next({});
    await vi.waitFor(() => expect(cities(sent)).toEqual(['1', '0']));
    expect(form.value.city).toBe('0');
  });

  it('goes back when that fails, but for what has been typed since', async () => {
    const { form, sent, answer, leave, type } = field();
    void leave('1');
    await answer('no');
    expect(form.value.city).toBe('0');
    // '2' is on its way when '25' is typed without leaving the field. The refusal must neither
    // overwrite '25' nor send it.
    void leave('2');
    type('city', '25');
    await answer('no');
    expect([form.value.city, cities(sent)]).toEqual(['25', ['1', '2']]);
  });

  it('waits for a button where a colleague has saved another entry', async () => {
    const { editor, sent, colleague, leave } = field();
    colleague('5');
    // The second `leave` shows that leaving the field again isn't consent, unlike a second `save`
    // after a clash.
    for (let times = 0; times < 2; times++) {
      await leave('1');
      expect([sent, editor.clashes(), editor.waits()]).toEqual([[], 'City', true]);
    }
    void editor.save();
    expect(cities(sent)).toEqual(['1']);
  });
});
