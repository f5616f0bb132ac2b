import type { HttpErrorResponse } from '@angular/common/http';
import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  effect,
  type ElementRef,
  inject,
  Injector,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { firstValueFrom, type Subscription } from 'rxjs';

import { environment } from '../../../environments/environment';
import { failureText } from '../../core/notices/failure-text';
import { UnsavedForms } from '../../core/requests/unsaved-forms';
import { ForeignHtmlComponent } from '../../shared/html/foreign-html.component';
import { SignaturePadComponent } from '../../shared/signature/signature-pad.component';
import type { PublicDocumentInstance } from '../public-document.model';
import { DocumentInputs } from './document-inputs';
import { DocumentSignService } from './document-sign.service';
import { readMeantDay } from './meant-day';

/** The page on which a signer fills in and signs a document. Later it shows the signed document. */
@Component({
  selector: 'app-sign-document',
  imports: [ForeignHtmlComponent, SignaturePadComponent],
  templateUrl: './sign-document.page.html',
  styleUrl: './sign-document.page.scss',
})
export class SignDocumentComponent {
  readonly #docSign = inject(DocumentSignService);
  readonly #injector = inject(Injector);
  #loading?: Subscription;
  #isSubmitting = false;
  #isSubmitted = false;

  readonly documentInstanceUUID = input.required<string>();
  readonly documentSignerUUID = input<string>();
  readonly #link = computed(() => ({
    documentUUID: this.documentInstanceUUID(),
    signerUUID: this.documentSignerUUID(),
  }));

  private readonly pad = viewChild(SignaturePadComponent);
  private readonly name = viewChild<ElementRef<HTMLInputElement>>('name');
  private readonly typed = viewChild<ElementRef<HTMLButtonElement>>('typed');
  private readonly date = viewChild<ElementRef<HTMLInputElement>>('date');
  private readonly submitted = viewChild.required<ElementRef<HTMLDialogElement>>('submitted');

  protected readonly fileStore = environment.fileStorageUrl;
  /**
   * The width of the signature pad in pixels. Phones get a narrower one, because the wide one would be scaled down and too low
   * for a finger.
   */
  protected readonly padWidth = innerWidth < 600 ? 480 : 800;
  readonly instance = signal<PublicDocumentInstance | undefined>(undefined);
  readonly failure = signal('');
  /**
   * Whether the field for the name is shown only to sign with a typed name, because the document itself doesn't ask for one.
   */
  protected readonly typesName = signal(false);
  readonly errors = signal<string[]>([]);
  readonly isSigned = computed(
    () => Boolean(this.instance()?.requireSignature) && this.instance()?.currentSigner?.status === 'signed',
  );
  /** The name of the signer. It is shown because two people may get their links at the same e-mail address. */
  protected readonly signerName = computed(() => {
    const { firstName, lastName } = this.instance()?.currentSigner ?? {};
    return [firstName, lastName].filter(Boolean).join(' ');
  });
  protected readonly inputs = computed(() => new DocumentInputs(this.instance()?.displayHTML ?? '', this.isSigned()));

  constructor() {
    inject(DestroyRef).onDestroy(inject(UnsavedForms).add(() => this.#isBegun()));
    effect(() => {
      const date = this.date();
      if (date) readMeantDay(date.nativeElement);
    });
    effect((onCleanup) => {
      this.#isSubmitted = false;
      this.instance.set(undefined);
      this.load();
      onCleanup(() => this.#loading?.unsubscribe());
    });
  }

  load(): void {
    this.failure.set('');
    this.errors.set([]);
    this.#loading?.unsubscribe();
    this.#loading = this.#docSign.getDocumentInstance(this.#link()).subscribe({
      next: (instance) => {
        this.instance.set(instance);
        if (instance.documentName) document.title = instance.documentName;
      },
      error: (failure: unknown) => {
        this.instance.set(undefined);
        this.failure.set(failureText(failure));
      },
    });
  }

  /** Whether there is unsaved input. Without a signature pad, nothing can be submitted. */
  #isBegun(): boolean {
    const pad = this.pad();
    if (!pad || this.#isSubmitted) return false;
    const typed = [this.name(), this.date()].some((field) => field?.nativeElement.value);
    return typed || this.inputs().isBegun() || !pad.isEmpty();
  }

  protected signTyped(): void {
    const name = this.name()?.nativeElement.value.trim() ?? '';
    this.pad()!.signAs(name);
    if (name) return;
    this.typesName.set(true);
    afterNextRender(() => this.name()!.nativeElement.focus(), { injector: this.#injector });
  }

  /** Shows the error texts, and returns the first invalid field. */
  #check({ requirePrintedName, requireDate }: PublicDocumentInstance, typed?: EventTarget): HTMLElement | undefined {
    const [name, date] = [this.name()?.nativeElement, this.date()?.nativeElement];
    const errors = this.inputs().check(typed);
    const wrong = [this.inputs().firstWrong()];
    const miss = (field: HTMLElement | undefined, error: string) => {
      wrong.push(field);
      errors.push(error);
    };
    if (this.pad()!.isEmpty()) miss(this.typed()?.nativeElement, 'Please sign the document. ');
    if (requirePrintedName && !name?.value.trim()) miss(name, 'Please print your name. ');
    if (requireDate && !(date?.value && date.validity.valid)) miss(date, 'Please enter the date. ');
    this.errors.set(errors);
    return wrong.find(Boolean);
  }

  /** Updates the error texts while the user corrects the fields. */
  protected checkAgain(shown: PublicDocumentInstance, typing?: Event): void {
    // The document has a shadow root. Outside of it, events seem to come from the document itself, so the real field is read
    // from the event's path.
    if (this.errors().length) this.#check(shown, typing?.composedPath()[0]);
  }

  async submit(shown: PublicDocumentInstance): Promise<void> {
    const pad = this.pad();
    if (!pad || this.#isSubmitting) return;
    const wrong = this.#check(shown);
    if (this.errors().length) return wrong?.focus();

    this.#isSubmitting = true;
    try {
      const entered = {
        displayHTML: shown.displayHTML,
        signature: pad.toDataURL(),
        printedName: this.name()?.nativeElement.value.trim() || undefined,
        signedDate: this.date()?.nativeElement.valueAsDate?.toJSON(),
        inputs: await this.inputs().values(),
      };
      await firstValueFrom(this.#docSign.saveDocumentInstanceSignature({ ...this.#link(), ...entered }));
      this.#isSubmitted = true;
      this.submitted().nativeElement.showModal();
      this.load();
    } catch (failure) {
      // The document was already signed, in another tab or by an earlier attempt whose answer was lost.
      if ((failure as HttpErrorResponse).status === 409) this.load();
      this.errors.set([failureText(failure)]);
    } finally {
      this.#isSubmitting = false;
    }
  }

  protected print(): void {
    window.print();
  }
}
