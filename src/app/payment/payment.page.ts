/*
 * Looks up the short code of a payment link and lets the payee store a card in one of two ways: in
 * a card field on the page, or on the page of a second gateway. `open` fills `setUp`, and the
 * computed signals derive the way, the text and the recipients from it. Once the card container is
 * rendered, an effect mounts the card field and keeps the function that `submit` later calls for a
 * card source. `isSubmit` blocks submitting while a request runs, and stays set after a success or
 * when nothing can be submitted.
 */
import { HttpClient, type HttpErrorResponse } from '@angular/common/http';
import {
  Component,
  computed,
  effect,
  type ElementRef,
  inject,
  input,
  type OnInit,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { Title } from '@angular/platform-browser';
import { firstValueFrom } from 'rxjs';

import { environment } from '../../environments/environment';
import { failureText } from '../core/notices/failure-text';
import { mountCard } from './card-gateway';
import { type GuestActionResult, hostedCardPage } from './card-link.model';

const defaultText = [
  'For your convenience, you can preapprove all future charges.',
  'You will always be notified when a new charge is made, but will not have to take the steps to manually make the payment.',
  'Please enter your credit or debit card information below to continue.',
].join('\n\t\t');

/**
 * Status 0 means that no HTTP answer arrived, so it counts like 500 and above. A 404 does not:
 * there the server did answer, and the link is treated as unknown.
 */
const isAway = ({ status }: HttpErrorResponse) => !status || status >= 500;

/**
 * The page on which a payee stores a card without signing in. It sends no credential. It uses no services or controls of the
 * console, so that it loads quickly.
 */
@Component({
  selector: 'app-payment',
  templateUrl: './payment.page.html',
  styleUrl: './payment.page.scss',
})
export class PaymentPageComponent implements OnInit {
  readonly #http = inject(HttpClient);
  /**
   * Undefined until `#mount` has finished. `#storeCard` must expect that.
   */
  #createSource: Awaited<ReturnType<typeof mountCard>> | undefined;

  readonly shortCode = input<string>();
  readonly container = viewChild<ElementRef<HTMLElement>>('card');

  protected readonly imgURL = environment.fileStorageUrl;
  protected readonly logoFile = `${environment.serverURL.includes('parvoke') ? 'Parvoke' : 'Tolvi'}_logo_horizontal-min.png`;

  readonly setUp = signal<GuestActionResult>({});
  /** Why the card form can't be shown. */
  readonly hindrance = signal<'unknown' | 'away' | undefined>(undefined);
  readonly stripeKey = computed(() => this.setUp().stripeKey);
  /**
   * The Stripe key takes precedence over the type. `Number` is needed because `typeId` may arrive
   * as text: '14' and 14 both match.
   */
  readonly wnformUI = computed(() => !this.stripeKey() && Number(this.setUp().typeId) === hostedCardPage);
  readonly customText = computed(() => this.setUp().paymentPageText || defaultText);
  readonly recipientForCc = computed(() => this.setUp().recipientForCCLink ?? []);
  /**
   * A single recipient is listed for the second gateway but not for the card form. Recipients
   * without an id are left out, since the id is what a selection sends.
   */
  protected readonly choices = computed(() =>
    this.wnformUI() || this.recipientForCc().length > 1
      ? this.recipientForCc().filter(({ recipientguestmasterId }) => recipientguestmasterId)
      : [],
  );
  readonly recipientSelected = signal<number | undefined>(undefined);
  readonly isSubmit = signal(false);
  /** True if the gateway's card field could not be loaded. The user must reload the page. */
  readonly lacksCardField = signal(false);
  readonly errorMessage = signal('');
  readonly successMessage = signal('');

  constructor() {
    inject(Title).setTitle('Credit Card Authorization');
    effect(() => {
      const container = this.container()?.nativeElement;
      // `#mount` reads `stripeKey` before its first await. Without `untracked`, the effect would
      // depend on that signal too and could mount a second card field.
      if (container) untracked(() => void this.#mount(container));
    });
  }

  ngOnInit(): void {
    void this.open();
  }

  async open(): Promise<void> {
    const code = this.shortCode();
    if (!code) return;
    this.hindrance.set(undefined);
    try {
      const { result } = await this.#post<string[]>(`/guestAction/execute/${encodeURIComponent(code)}`, '');
      // The result is a list whose first item is itself JSON text. `Object` turns a parsed `null`
      // into an empty object, so that the computed signals can read its members.
      this.setUp.set(Object(JSON.parse(result?.[0] ?? '{}')) as GuestActionResult);
    } catch (failure) {
      // Unreadable JSON has no status and would otherwise count as an absent server. It falls
      // through to the check for 'unknown' instead.
      if (!(failure instanceof SyntaxError) && isAway(failure as HttpErrorResponse)) return this.hindrance.set('away');
    }
    if (!this.stripeKey() && !this.wnformUI()) this.hindrance.set('unknown');
    if (this.wnformUI() && !this.recipientForCc().length) {
      // The second gateway can't be used without a recipient, so the message goes with a lasting
      // block on submitting.
      this.errorMessage.set('Please check message recipient details');
      this.isSubmit.set(true);
    }
  }

  async submit(event: Event): Promise<void> {
    event.preventDefault();
    if (this.isSubmit()) return;
    if (this.recipientForCc().length > 1 && !this.recipientSelected())
      return this.errorMessage.set(this.wnformUI() ? 'Please select your email' : 'Please choose payee');
    this.isSubmit.set(true);
    this.errorMessage.set('');
    try {
      await (this.wnformUI() ? this.#goToGateway() : this.#storeCard());
    } catch (failure) {
      this.errorMessage.set(failureText(failure));
    }
    // After a refused card, the user can enter another one.
    this.isSubmit.set(Boolean(this.successMessage()));
  }

  protected reload(): void {
    location.reload();
  }

  async #mount(container: HTMLElement): Promise<void> {
    try {
      this.#createSource = await mountCard(this.stripeKey()!, container, (mistake) => {
        // Messages from the card field are dropped during a submission and after a success, so
        // they don't cover its outcome.
        if (!this.isSubmit()) this.errorMessage.set(mistake);
      });
    } catch {
      this.errorMessage.set("The card field can't be loaded. Please check your connection.");
      this.isSubmit.set(true);
      this.lacksCardField.set(true);
    }
  }

  async #storeCard(): Promise<void> {
    // While the field is still mounting there is no function to call. Both values are then
    // undefined, which leads to the message about loading.
    const { source, error: mistake } = (await this.#createSource?.()) ?? {};
    if (!source)
      return this.errorMessage.set(mistake?.message ?? 'The card field is still loading. Please wait a moment.');
    const request = { shortCode: this.shortCode(), cardToken: source.id, cardOwnerId: this.recipientSelected() };
    const { error } = await this.#post('/stripe/updateCustomerCard/', request);
    // A request can succeed over HTTP and still report an error in its body. HTTP failures reject
    // instead and are caught in `submit`.
    if (error) this.errorMessage.set(failureText(error));
    else this.successMessage.set('Information submitted successfully');
  }

  async #goToGateway(): Promise<void> {
    const request = { shortCode: this.shortCode(), gmId: this.recipientSelected() };
    const { error, result = '' } = await this.#post<string>('/guestAction/geturlforwn/', request);
    // Leaves the page just for an absolute http or https address. An empty or missing result ends
    // in the message below.
    if (error) this.errorMessage.set(failureText(error));
    else if (/^https?:\/\//i.test(result)) location.assign(result);
    else this.errorMessage.set("The gateway's page can't be opened.");
  }

  /**
   * An empty body becomes an empty object, so callers can destructure it and find no error.
   */
  async #post<T>(path: string, body: unknown): Promise<{ result?: T; error?: unknown }> {
    return (await firstValueFrom(this.#http.post<object | null>(environment.serverURL + path, body))) ?? {};
  }
}
