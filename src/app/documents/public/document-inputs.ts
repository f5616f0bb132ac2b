import { noPicture } from '../../shared/files/shown-picture';
import {
  checkBoxValue,
  type DocumentInputPlaceholder,
  type DocumentInputValue,
  inputsOf,
  isCardNumber,
  replaceInputs,
} from '../public-document.model';
import { readMeantDay } from './meant-day';
import { pictureAddress } from './picture-address';

type Box = HTMLInputElement | HTMLTextAreaElement;

const typedKinds = [
  'checkbox',
  'file',
  'number',
  'email',
  'tel',
  'url',
  'password',
  'date',
  'time',
  'datetime-local',
  'month',
  'week',
  'color',
  'range',
];

/** Styles for the fields. They are part of the document, because the page's styles don't reach into its shadow root. */
const styles = `
  :is(input, textarea)[data-document-input] {
    box-sizing: border-box; width: 20rem; max-width: 100%; min-height: 2.75rem; margin: 0.25rem 0; padding: 0.5rem 0.75rem;
    border: 1px solid var(--mat-sys-outline); border-radius: 0.375rem; color: inherit; background: var(--mat-sys-surface-container-low);
    font: inherit; font-size: 1rem; vertical-align: middle; scroll-margin: 5rem;
  }
  textarea[data-document-input] { display: block; width: 100%; min-height: 6rem; resize: vertical; }
  input[data-document-input][type='checkbox'] { flex: none; width: 1.375rem; min-height: 1.375rem; margin: 0; accent-color: var(--mat-sys-primary); }
  label[data-document-input] { display: inline-flex; align-items: center; gap: 0.625rem; min-height: 2.75rem; border-radius: 0.375rem; cursor: pointer; }
  :is(input, textarea)[data-document-input]:focus-visible { outline: 2px solid var(--mat-sys-primary); outline-offset: -2px; }
  :is(input, textarea)[data-document-input].error { border-color: var(--mat-sys-error); box-shadow: inset 0 0 0 1px var(--mat-sys-error); }
  label[data-document-input].error { color: var(--mat-sys-error); font-weight: 600; }
  ::file-selector-button { margin-right: 0.75rem; padding: 0.25rem 0.75rem; border: 0; border-radius: 1rem; color: var(--mat-sys-on-secondary-container); background: var(--mat-sys-secondary-container); font: inherit; }
  h1 { font-size: 1.6em; line-height: 1.25; }
  @media (width < 37.5em) { input[data-document-input] { width: 100%; } }
`;

const withoutEntities = (html: string) => new DOMParser().parseFromString(html, 'text/html').body.textContent;
const fileOf = (box: Box) => (box as HTMLInputElement).files?.[0];
const entryOf = (box: Box) => (box.type === 'checkbox' ? (box as HTMLInputElement).checked : box.value.trim());
const isFilled = (box: Box) => Boolean(entryOf(box));

/**
 * The fields in a document. `html` contains an empty place for each. They are created after the HTML was sanitized, which would
 * remove them.
 */
export class DocumentInputs {
  readonly html: string;
  readonly #inputs: DocumentInputPlaceholder[];
  readonly #readOnly: boolean;
  #boxes: Box[] = [];
  /** The initial values, because fields for a color or with a slider are never empty. */
  #untouched: unknown[] = [];

  constructor(displayHTML: string, readOnly = false) {
    this.html = replaceInputs(displayHTML, (_input, index) => `<span data-input-place="${index}"></span>`);
    this.#inputs = inputsOf(displayHTML);
    this.#readOnly = readOnly;
  }

  readonly placeIn = (content: DocumentFragment): void => {
    this.#boxes = this.#inputs.flatMap((input, index) => {
      const place = content.querySelector(`[data-input-place="${index}"]`);
      if (!place) return [];
      const box = Object.assign(boxFor(input), { disabled: this.#readOnly });
      place.replaceWith(box.parentElement ?? box);
      return [box];
    });
    this.#untouched = this.#boxes.map(entryOf);
    content.prepend(Object.assign(document.createElement('style'), { textContent: styles }));
  };

  isBegun(): boolean {
    return this.#boxes.some((box, index) => entryOf(box) !== this.#untouched[index]);
  }

  /** Marks invalid fields and returns the error texts. The field in which the user is typing is skipped. */
  check(typed?: EventTarget): string[] {
    const missing: string[] = [];
    const noPictures: string[] = [];
    let wrongCard = false;
    for (const box of this.#boxes) {
      let isWrong = true;
      const { badInput, rangeUnderflow, rangeOverflow } = box.validity;
      if (badInput || rangeUnderflow || rangeOverflow || (box.required && !isFilled(box)))
        missing.push(box.placeholder);
      else if (fileOf(box)?.type.includes('image') === false) noPictures.push(box.placeholder);
      else if (box !== typed && isFilled(box) && !wrongCard && box.dataset['creditCard'] && !isCardNumber(box.value))
        wrongCard = true;
      else isWrong = false;
      mark(box, isWrong);
    }
    return [
      missing.length ? `Please check the required fields: ${missing.join(', ')}` : '',
      noPictures.length ? noPicture(noPictures) : '',
      wrongCard ? 'Invalid credit card number. ' : '',
    ].filter(Boolean);
  }

  /** The first field that `check` has marked as invalid. */
  firstWrong(): HTMLElement | undefined {
    return this.#boxes.find((box) => box.ariaInvalid === 'true');
  }

  /** Reads the values of all fields. It throws an error with a text for the user if a picture can't be read. */
  values(): Promise<DocumentInputValue[]> {
    return Promise.all(this.#boxes.map(async (box) => ({ name: box.name, value: await valueOf(box) })));
  }
}

function boxFor({ type, name, placeholder, required }: DocumentInputPlaceholder): Box {
  const text = withoutEntities(placeholder);
  const box = type === 'textarea' ? document.createElement('textarea') : document.createElement('input');
  if (box instanceof HTMLInputElement) {
    box.type = typedKinds.includes(type) ? type : 'text';
    if (type === 'date') readMeantDay(box);
    // Without these limits, the browser would accept years with more than four digits, and take the next typed digits as part
    // of the year.
    if (type === 'datetime-local') Object.assign(box, { min: '1900-01-01T00:00', max: '2199-12-31T23:59' });
  }
  Object.assign(box, { name: withoutEntities(name), placeholder: text, ariaLabel: text, required });
  box.dataset['documentInput'] = 'true';
  box.addEventListener('input', () => mark(box, false));
  if (type === 'creditcard')
    Object.assign(box, { inputMode: 'numeric', autocomplete: 'cc-number' }).dataset['creditCard'] = 'true';
  if (type === 'file') box.setAttribute('accept', 'image/*');
  if (type === 'checkbox') {
    const wrapper = document.createElement('label');
    wrapper.dataset['documentInput'] = 'true';
    wrapper.append(box, text);
  }
  return box;
}

function mark(box: Box, isWrong: boolean): void {
  box.ariaInvalid = String(isWrong);
  (box.type === 'checkbox' ? box.parentElement! : box).classList.toggle('error', isWrong);
}

async function valueOf(box: Box): Promise<string> {
  if (box.type === 'checkbox') return isFilled(box) ? checkBoxValue.on : checkBoxValue.off;
  const file = fileOf(box);
  if (!file) return box.value;
  try {
    return `<img src="${await pictureAddress(file)}" style="max-width: 90%;">`;
  } catch {
    mark(box, true);
    throw new Error(noPicture([box.placeholder]));
  }
}
