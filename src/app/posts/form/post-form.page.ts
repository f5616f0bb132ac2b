/*
 * Creates or edits a post. The editor gets its form values from a stored post through
 * `postValues`, and its signal of current values drives the rest: the chosen customers determine
 * which users are loaded, and these, with the departments and chosen users, determine the audience
 * and its size. Two effects keep this chain consistent, one by loading the users, the other by
 * dropping chosen users who are no longer offered. `#problem` words what is wrong with the values,
 * and `#post` turns them into the fields to be saved.
 */
import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import type { FormControl } from '@angular/forms';
import { Router } from '@angular/router';
import { tap } from 'rxjs';

import { environment } from '../../../environments/environment';
import { NoticeService } from '../../core/notices/notice.service';
import { withRows } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import { onNewDay } from '../../shared/dates/passing-days';
import { takeFile } from '../../shared/files/chosen-file';
import { injectStoredPicture } from '../../shared/files/picture';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { filledIn } from '../../shared/forms/sent-values';
import { FeedService } from '../feed.service';
import { PostItemMediaComponent } from '../post-item-media.component';
import { MediaType, type PostItem, postTypes } from '../post.model';
import { audienceOf, inDepartments } from './audience';
import { PostChoicesService } from './post-choices.service';
import { fromNow, postForm, type PostForm, postValues, type PostValues, showWindow } from './post-form';
import { PostRowsComponent } from './post-rows.component';

/** The form of a post. If the address has an id, that post is edited, otherwise a new one is created. */
@Component({
  selector: 'app-post-form',
  imports: [formParts, PostItemMediaComponent, PostRowsComponent],
  providers: [PostChoicesService],
  templateUrl: './post-form.page.html',
  styles: `
    app-post-item-media {
      max-width: 20rem;
      margin-top: 0.5rem;
    }
    .reach {
      margin: 0;
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class PostFormPage {
  readonly #feed = inject(FeedService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  readonly #storedPicture = injectStoredPicture();
  protected readonly choices = inject(PostChoicesService);

  readonly postId = input<string>();

  protected readonly form = postForm();
  protected readonly editor: Editor<PostForm, PostItem, PostItem> = new Editor<PostForm, PostItem, PostItem>({
    form: this.form,
    values: (post: PostItem) => postValues(post, this.choices.customerId),
    // Without an id there is nothing to load. The author is checked inside the stream, so the
    // error thrown for somebody else's post makes the loading fail before the post is passed on.
    load: () =>
      this.postId() ? this.#feed.getPostDetails(this.postId()!).pipe(tap((post) => this.#demandOwn(post))) : undefined,
    problem: () => this.#problem(),
    // The stored post comes first, so that fields the form doesn't know are sent back as they
    // were, while the fields from the form replace the stored ones.
    save: (values, stored) => this.#feed.savePost({ ...stored, ...this.#post(values) }),
    saved: ({ postItemId }) => {
      void this.#notices.show('Post Saved');
      void this.#router.navigate(['/main/posts', postItemId]);
    },
  });

  readonly #values = this.editor.values;
  /**
   * Compares the ids as text, so a new array with the same ids in the same order counts as
   * unchanged. Without this, a change in some other field of the form could make the effect below
   * request the users again.
   */
  readonly #otherCustomers = computed(() => this.#values().otherCustomers, {
    equal: (a, b) => `${a}` === `${b}`,
  });
  readonly #departments = computed(() => this.#values().departments);
  /** Users in the audience of the stored post who are no longer offered. */
  readonly #formerUsers = computed(() => {
    // A former user is kept only while their customer is still part of the audience. The own
    // customer has to be added here, because `otherCustomers` doesn't contain it.
    const customers = [...this.#otherCustomers(), this.choices.customerId];
    const offered = new Set(this.choices.userList.rows().map(({ userId }) => userId));
    const chosen = this.editor.stored()?.userIds ?? [];
    return chosen
      .filter(({ userId, customerId }) => !offered.has(userId) && customers.includes(customerId))
      .map((user) => ({ ...user, customerName: '', text: 'Former user' }));
  });
  /**
   * Former users are added to the offered ones without passing through `inDepartments`. If they
   * were missing here, the effect that cleans up `chosenUsers` would remove them as soon as an old
   * post is opened for editing.
   */
  protected readonly userLists = withRows(
    this.choices.userList,
    computed(() => [
      ...inDepartments(this.choices.userList.rows(), this.#departments()).map((user) => ({
        ...user,
        text: `${user.firstName ? `${user.firstName} ${user.lastName ?? ''}` : user.userName} - ${user.customerName}`,
      })),
      ...this.#formerUsers(),
    ]),
  );
  protected readonly audience = computed(() =>
    audienceOf([...this.#otherCustomers(), this.choices.customerId], this.#values().chosenUsers, this.userLists.rows()),
  );

  /**
   * Former users can belong to the audience that is saved, but they aren't counted as reached: an
   * audience of 12 with 2 former users gives 10.
   */
  protected readonly reach = computed(() => {
    const former = this.#formerUsers().map(({ userId }) => userId);
    return this.audience().customerwithuser.filter(({ userId }) => !former.includes(userId)).length;
  });

  protected readonly showPreview = signal(false);
  protected readonly types = postTypes;
  protected readonly video = MediaType.video;
  protected readonly mediaTypes = [
    { value: MediaType.image, text: 'Image' },
    { value: MediaType.video, text: 'Video' },
  ];

  constructor() {
    // If the form stays open over midnight, both the day and the time are updated. With a new day alone, the post would appear
    // only at the time when the form was opened.
    onNewDay(() => {
      // Only a new post whose start is untouched follows the clock. Once the user has changed the
      // day or the time, both stay as they are, and so does the start of a stored post.
      const { startDay, startTime } = this.form.controls;
      if (!this.postId() && startDay.pristine && startTime.pristine) this.form.patchValue(fromNow());
    });
    // Reading `#otherCustomers` makes this run again when the choice of customers changes. An
    // empty choice is passed on too, and then the list loads the users of the own customer.
    effect(() => {
      if (this.editor.ready()) this.choices.userList.load(this.#otherCustomers());
    });
    // Removes chosen users whose customer is no longer chosen.
    effect(() => {
      // While the users are loading or after a failure, the rows don't tell who is really offered.
      // Filtering by them could remove valid choices from the form.
      if (!this.editor.ready() || this.userLists.loading() || this.userLists.failure()) return;
      const offered = new Set(this.userLists.rows().map(({ userId }) => userId));
      const { chosenUsers } = this.form.controls;
      const kept = untracked(() => chosenUsers.value.filter((id) => offered.has(id)));
      // The value is set only if somebody has to go, so an intact choice causes no change of the
      // form. If 4 and 9 are chosen and only 4 is offered, [4] is set.
      if (kept.length < chosenUsers.value.length) chosenUsers.setValue(kept);
    });
  }

  /**
   * The address in the row changes only after the upload has returned a file name. If it fails,
   * the user gets a notice and the row keeps its previous address.
   */
  protected async upload(chooser: HTMLInputElement, mediaURL: FormControl<string | null>): Promise<void> {
    const file = takeFile(chooser);
    if (!file) return;
    try {
      const fileName = await this.#storedPicture({ file, chosenAt: Date.now() });
      if (fileName) mediaURL.setValue(environment.fileStorageUrl + fileName);
    } catch (failure) {
      this.#notices.failed(failure);
    }
  }

  #demandOwn({ createdBy }: PostItem): void {
    if (createdBy !== this.#login.user.userId) throw 'Only the author of a post can change it';
  }

  /**
   * Returns the first problem found, or an empty text if there is none, so the order of the checks
   * decides which message is seen. The audience comes last, because it can be judged only when the
   * users are there.
   */
  #problem(): string {
    const values = this.#values();
    const { startShowing, stopShowing } = showWindow(values);
    if (startShowing && stopShowing && stopShowing < startShowing)
      return 'The start of the post must be before its end';
    // The start time of a new post is filled in automatically, so it is checked only if the user has changed it.
    if (values.startTime && !values.startDay && this.form.controls.startTime.dirty)
      return 'Choose a start date for the start time';
    if (values.stopTime && !values.stopDay) return 'Choose an end date for the end time';
    // The set drops duplicates: the surveys 4, 4 and 7 leave 2 ids for 3 rows. Two rows in which
    // no survey has been chosen yet count as duplicates too.
    if (new Set(values.surveys.map(({ questionsurveyId }) => questionsurveyId)).size < values.surveys.length) {
      return 'Choose a different survey in each row';
    }
    if (this.userLists.failure()) return "The users couldn't be loaded";
    // Loading isn't a mistake of the user, so no message is given. `#post` refuses to build the
    // post during this time, which keeps an incomplete audience from being saved.
    if (this.userLists.loading()) return '';
    return this.audience().customerwithuser.length ? '' : 'Nobody is in these departments';
  }

  /**
   * The choices of customers, departments and users aren't sent under their form names, but as the
   * result of `audienceOf`. For labels and questions, the full entry from the choices comes first
   * and the row second, so that the values entered in the row win. An entry that isn't found
   * leaves just the row.
   */
  #post(values: PostValues) {
    if (this.userLists.loading()) throw 'The users are still being loaded. Please save again.';
    const { title, postTypeId, body, active, sticky, allowComments, media, services } = values;
    const { choices } = this;
    return {
      title,
      postTypeId,
      body: body ?? '',
      active,
      sticky,
      allowComments,
      media,
      services,
      ...showWindow(values),
      ...this.audience(),
      surveys: values.surveys.map(filledIn),
      labels: values.labels.map((row) => ({ ...choices.findLabel(row.tagId), ...filledIn(row) })),
      questions: values.questions.map((row) => ({ ...choices.findQuestion(row.customerQuestionId), ...filledIn(row) })),
    };
  }
}
