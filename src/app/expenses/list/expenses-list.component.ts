/*
 * Lists expenses, either of one record or of all under the stored filter, and runs the actions on
 * them. Loading goes from `#load`, which builds the query, to `#request`, which fetches the rows
 * and brings the selection and the shown conditions in line with them. Larger changes pass through
 * `#change`, which reloads the whole list on success, while a review or a quick edit replaces only
 * its own row. Steps that would close a quick form first ask `#mayDrop`.
 */
import { Component, computed, effect, inject, input, linkedSignal, signal, untracked, viewChild } from '@angular/core';
import { MatMenuModule } from '@angular/material/menu';
import { Preferences } from '@capacitor/preferences';
import { type Observable, tap, throwError } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList, withRows } from '../../core/requests/loaded-list';
import { Gone, injectOnNewest } from '../../core/requests/newest';
import { RunningSaves } from '../../core/requests/running-saves';
import { UploadService } from '../../core/requests/upload.service';
import { forget } from '../../core/stored-input/preferences';
import { parsedJson } from '../../core/stored-values.model';
import { discardQuestion } from '../../shared/dialogs/dialog.component';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { TakesFocusDirective } from '../../shared/fields/takes-focus.directive';
import type { AnyEditor } from '../../shared/forms/editor';
import { FieldsToComeComponent } from '../../shared/forms/fields-to-come.component';
import { listParts } from '../../shared/lists/list-parts';
import type { ShownList } from '../../shared/lists/list-state.component';
import { ListView } from '../../shared/lists/list-view';
import { Pages } from '../../shared/lists/pages';
import { Ticks } from '../../shared/lists/ticks';
import { assignedName, EntryStatus, type ExpenseFilter, type ExpenseJournal, kindOf } from '../expense.model';
import { type ExpenseQuery, ExpenseService } from '../expense.service';
import { injectExpenseActions } from '../form/expense-actions';
import { ExpenseFormComponent } from '../form/expense-form.component';
import { withBulkUpdate } from './bulk-update';
import { csvName, expensesCsv } from './expense-csv';
import { ExpenseScheduleLinkComponent } from './expense-schedule-link.component';
import { criteriaOf, filterKey } from './stored-filter';

const expenseFilterDialog = lazyDialog(() => import('./expense-filter.dialog'));
const expenseBulkActionsDialog = lazyDialog(() => import('./expense-bulk-actions.dialog'));

/** The part of the form that the list uses. Importing the form's class would load its code together with the list. */
interface QuickForm {
  editor: AnyEditor;
}

/** With `filter`, lists all expenses, with pages and selection. Otherwise, lists the expenses and schedules of one record. */
@Component({
  selector: 'app-expenses-list',
  imports: [
    ExpenseFormComponent,
    ExpenseScheduleLinkComponent,
    FieldsToComeComponent,
    listParts,
    MatMenuModule,
    TakesFocusDirective,
  ],
  templateUrl: './expenses-list.component.html',
  styleUrl: './expenses-list.component.scss',
})
export class ExpensesListComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #onNewest = injectOnNewest();
  readonly #runningSaves = inject(RunningSaves);
  readonly #service = inject(ExpenseService);
  readonly #uploads = inject(UploadService);
  protected readonly actions = injectExpenseActions();

  readonly guestId = input<number | null>();
  readonly roomId = input<number | null>();
  readonly buildingId = input<number | null>();
  /**
   * Only its presence counts here. The conditions themselves come from the device's storage.
   */
  readonly filter = input<object>();

  protected readonly Status = EntryStatus;
  protected readonly assignedName = assignedName;
  /** The number of rows per page, and the limit for changing several expenses at once. */
  protected readonly maxSelected = 100;

  readonly #ids = computed(() => ({
    customerguestinstanceId: this.guestId() ?? undefined,
    customerTabletid: this.roomId() ?? undefined,
    tagvalueId: this.buildingId() ?? undefined,
  }));
  /**
   * The first id that is set wins, in the order guest, room, building. Undefined means that no
   * record is given, and `#load` then asks for all expenses.
   */
  protected readonly recordId = computed(() => this.guestId() || this.roomId() || this.buildingId() || undefined);
  protected readonly recordKind = computed(() => kindOf(this.#ids()));
  /**
   * The same ids for the schedule component, which spells the room's key differently from the
   * expense query.
   */
  protected readonly recordIdsObj = computed(() => {
    const { customerTabletid: customertabletId, ...ids } = this.#ids();
    return { ...ids, customertabletId };
  });

  readonly journals = new LoadedList((query: ExpenseQuery | null) => this.#request(query), this.#service.listed);
  /** The active conditions of the filter with which the list was loaded. */
  protected readonly criteria = signal<string[]>([]);
  protected readonly state: ShownList = {
    ...withRows(this.journals, this.journals.rows),
    narrowed: () => this.criteria().length > 0,
    showAll: () => void this.clearFilter(),
  };
  /**
   * Zero means known to be empty. While loading or after a failure, a list without rows gives
   * undefined, because its number isn't known.
   */
  readonly count = computed(
    () => this.journals.rows().length || (this.journals.loading() || this.journals.failure() ? undefined : 0),
  );

  protected readonly pages = new Pages(this.journals.rows, this.maxSelected, { keepsPage: true });
  /**
   * The list of a record has no pages, so it shows all its rows.
   */
  protected readonly shown = computed(() => (this.filter() ? this.pages.shown() : this.journals.rows()));
  protected readonly drawn = new ListView(withRows(this.journals, this.shown), { pages: this.pages });

  readonly ticks = new Ticks<ExpenseJournal>(({ journalId }) => journalId);
  protected readonly selectedJournals = this.ticks.rows;
  /**
   * Compares with all loaded rows, not just those of the current page.
   */
  protected readonly allSelected = computed(() => this.ticks.hasAll(this.journals.rows()));

  /** The id of the expense whose quick form is open. */
  protected readonly expandedJournal = signal<number | undefined>(undefined);
  protected readonly addingNew = signal(false);
  /**
   * Starts afresh when the record changes, and can also be set by hand, which `added` does to give
   * the form a new object after a save.
   */
  protected readonly newJournal = linkedSignal(() => this.#blankJournal());
  /**
   * Undefined while no quick form is drawn, which `#mayDrop` treats as nothing to lose.
   */
  private readonly quickEdit = viewChild<QuickForm>('quickEdit');
  private readonly quickAdd = viewChild<QuickForm>('quickAdd');

  constructor() {
    // Depends on the three ids only. `untracked` keeps reads made during loading, such as that of
    // `filter`, from starting another load.
    effect(() => {
      this.#ids();
      untracked(() => {
        this.journals.clear();
        this.getExpenseFilter();
      });
    });
  }

  /** Loads the list. The list of all expenses uses the stored filter. */
  getExpenseFilter(): void {
    void this.#load(Boolean(this.filter()));
  }

  protected async filterExpenses(): Promise<void> {
    if (!(await this.#mayDrop(this.quickEdit()))) return;
    // The dialog has already stored the filter, so its result only tells that it wasn't cancelled.
    if (await this.#dialogs.open(expenseFilterDialog)) this.#startOver();
  }

  protected async clearFilter(): Promise<void> {
    if (!(await this.#mayDrop(this.quickEdit()))) return;
    // Must finish before the reload, which reads the same key.
    await forget(filterKey);
    this.#startOver();
  }

  protected async turnTo(page: number): Promise<void> {
    if (!(await this.#mayDrop(this.quickEdit()))) return;
    this.expandedJournal.set(undefined);
    this.pages.page.set(page);
  }

  /** The box in the table header selects all rows of the current page. Rows of other pages are deselected. */
  protected toggleAll(box: HTMLInputElement): void {
    // With 250 rows, a click ticks the 100 of the page. Not all rows are selected then, so the box
    // ends up indeterminate, and the next click selects the current page again. With 80 rows on
    // one page, the first click selects all and the second clears them.
    const selects = !this.allSelected();
    this.ticks.clear();
    this.ticks.set(this.shown(), selects);
    // The browser changes the box on click, and Angular doesn't change it back if the bound value is the same.
    box.checked = this.allSelected();
    box.indeterminate = selects && !box.checked;
  }

  protected async bulkActions(): Promise<void> {
    const journals = this.selectedJournals();
    // One open expense in the selection is enough to withhold the review.
    const allowReview = journals.every(({ entryStatusId }) => entryStatusId !== EntryStatus.open);
    const result = await this.#dialogs.open(expenseBulkActionsDialog, { allowReview });
    if (!result) return;
    if (result.type === 'review') {
      const request = this.#asSeen(journals, (newest) => this.#service.bulkReviewExpenses({ journals: newest }));
      return this.#change(request, 'Selected Expenses Reviewed');
    }
    // The update is merged into the newest versions, not into the rows on screen, so that changes
    // made by others since loading aren't overwritten. If none of the expenses is left, the list
    // is reloaded and the request fails with Gone instead of sending an empty list.
    const request = this.#onNewest(this.#service.getNewest(journals), (newest): Observable<unknown> => {
      const expenseList = newest.map((journal) => withBulkUpdate(journal, result.data));
      if (expenseList.length) return this.#service.bulkUpdateExpenses({ expenseList });
      this.getExpenseFilter();
      return throwError(() => new Gone());
    });
    // Without keys, withBulkUpdate leaves the values of each expense as they were, and the notice
    // says so.
    const isEmpty = !Object.keys(result.data).length;
    await this.#change(
      request,
      isEmpty ? 'You entered nothing, so no expense has changed' : 'Selected Expenses Updated',
    );
  }

  protected exportCSV(journals: readonly ExpenseJournal[]): void {
    const file = new Blob([expensesCsv(journals)], { type: 'text/csv;charset=utf-8' });
    this.#uploads.downloadFile(file, csvName(new Date()));
  }

  protected reviewExpense(journal: ExpenseJournal): void {
    void this.actions.reviewExpense(journal, () => this.reloadRow(journal));
  }

  protected async deleteJournal(journal: ExpenseJournal): Promise<void> {
    const question = { title: 'Delete Expense', message: 'Are you sure you want to delete this expense?' };
    if (await this.#dialogs.confirm(question))
      await this.#change(
        this.#asSeen([journal], ([newest]) => this.#service.deleteExpenses(newest!)),
        'Expense Deleted',
      );
  }

  protected async toggleQuickEdit({ journalId }: ExpenseJournal): Promise<void> {
    // Worked out before the wait. If expense 5 is being saved and its row is clicked, `edited` may
    // close the form meanwhile; a comparison made afterwards would find nothing open and open 5
    // again.
    const next = this.expandedJournal() === journalId ? undefined : journalId;
    if (await this.#mayDrop(this.quickEdit())) this.expandedJournal.set(next);
  }

  protected async toggleQuickAdd(): Promise<void> {
    if (await this.#mayDrop(this.quickAdd())) this.addingNew.update((isOpen) => !isOpen);
  }

  protected edited(saved: ExpenseJournal): void {
    // The user may have typed on during the save.
    if (!this.quickEdit()?.editor.changed()) this.expandedJournal.set(undefined);
    // If loading the newest version fails, the row shows the saved values.
    this.#replace(saved, saved);
    this.ticks.set([saved], false);
    // Fetches the expense once more, since the server's version may hold more than the form sent.
    this.reloadRow(saved);
  }

  /** Loads the list without the filter, so that the new expense is visible. */
  protected added(): void {
    // The stored filter itself stays on the device, so the next regular load applies it again.
    void this.#load(false);
    this.newJournal.set(this.#blankJournal());
  }

  /**
   * An empty reply leaves `journal` undefined, which makes `#replace` remove the row. A failed
   * request leaves the row as it is and shows a notice.
   */
  protected reloadRow(shown: ExpenseJournal): void {
    this.#service.getExpenses({ journalId: shown.journalId! }).subscribe({
      next: ([journal]) => this.#replace(shown, journal),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  async #load(isFiltered: boolean): Promise<void> {
    const stored = isFiltered && (await Preferences.get({ key: filterKey })).value;
    // Null stands for no filter and undefined for stored text that can't be read. A list loaded
    // without the filter takes the path of null too.
    const filter = parsedJson(stored || 'null') as ExpenseFilter | null | undefined;
    const query = { ...this.#ids(), filter: filter ?? undefined, all: !this.recordId() };
    // With rows on screen, the conditions must keep describing those rows until the new ones
    // arrive. Only an empty list shows the new conditions at once.
    if (!this.journals.rows().length) this.criteria.set(criteriaOf(query.filter));
    // An unreadable filter is passed on as null, so that `#request` reports it as a failure of the
    // list rather than showing all expenses unfiltered.
    this.journals.load(filter === undefined ? null : query);
  }

  #request(query: ExpenseQuery | null): Observable<ExpenseJournal[]> {
    if (!query) return throwError(() => "The stored filter can't be read. Please set it again.");
    // The old selection goes when a load starts. Rows ticked while it runs are kept below if they
    // are in the new list.
    this.ticks.clear();
    return this.#service.getExpenses(query).pipe(
      tap((journals) => {
        this.criteria.set(criteriaOf('filter' in query ? query.filter : undefined));
        this.ticks.keepAmong(journals);
      }),
    );
  }

  #startOver(): void {
    this.expandedJournal.set(undefined);
    // The current page may not exist in the newly filtered list.
    this.pages.page.set(1);
    this.getExpenseFilter();
  }

  #asSeen(journals: ExpenseJournal[], send: (newest: ExpenseJournal[]) => Observable<unknown>): Observable<unknown> {
    return this.actions.asSeen(journals, send, () => this.getExpenseFilter());
  }

  async #change(request: Observable<unknown>, notice: string): Promise<void> {
    // After a failure the selection stays, so that the user can repeat the action.
    if (!(await this.actions.send(request, notice))) return;
    this.ticks.clear();
    this.getExpenseFilter();
  }

  /** Replaces an expense in the list. Without a new version, removes it, because a colleague has deleted it. */
  #replace({ journalId }: ExpenseJournal, by?: ExpenseJournal): void {
    // flatMap keeps the order and can also drop a row: for the rows 1, 2 and 3, replacing 2 by
    // nothing gives 1 and 3.
    this.journals.set(this.journals.rows().flatMap((row) => (row.journalId === journalId ? (by ?? []) : row)));
  }

  /** Returns whether the form may be closed. It waits for a running save and asks before typed values are lost. */
  async #mayDrop(form: QuickForm | undefined): Promise<boolean> {
    // A form with changes first waits for the running saves, and stays open if they don't settle
    // well.
    if (form?.editor.changed() && !(await this.#runningSaves.settled(form.editor.isSent()))) return false;
    // Asks for the changes again, because the save may have taken them in. Only values that are
    // still unsaved lead to the question.
    return !form?.editor.changed() || this.#dialogs.confirm(discardQuestion);
  }

  #blankJournal(): ExpenseJournal {
    // The record's ids are needed on the expense and on its first line alike.
    const target = { ...this.#ids(), moduleId: this.recordKind() ?? undefined };
    return { ...target, entryStatusId: EntryStatus.open, expensetypeId: 1, lineItems: [target] };
  }
}
