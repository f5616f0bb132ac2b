import {
  Component,
  computed,
  DestroyRef,
  effect,
  type ElementRef,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import SignaturePad, { type PointGroup } from 'signature_pad';

import { parsedList } from '../../core/stored-values.model';
import { writtenName } from './written-name';

const signOptions = { maxWidth: 1.5, backgroundColor: '#f7f7f7' };

/**
 * A pad for drawing a signature. The strokes are stored for a size of `width` by 300 pixels, also if the pad is shown smaller.
 */
@Component({
  selector: 'app-signature-pad',
  template: `
    <canvas #canvas role="img" aria-label="Signature" height="300"></canvas>
    <span role="status">{{ state() }}</span>
  `,
  styles: `
    canvas {
      display: block;
      max-width: 100%;
      border-bottom: 2px dashed lightgrey;
      border-radius: 0.5rem 0.5rem 0 0;
      background: #f7f7f7;
      cursor: crosshair;
    }
    span {
      position: absolute;
      width: 1px;
      height: 1px;
      overflow: hidden;
      clip-path: inset(50%);
    }
  `,
})
export class SignaturePadComponent {
  /** A stored signature: the JSON text from `toData`. */
  readonly strokes = input<string | null>();
  /** In pixels. It can't change later. */
  readonly width = input(600);
  /** Emits after each stroke, and after clearing. */
  readonly drawn = output();

  /** Whether the signature is the typed name. It ends when the user draws or clears. */
  #isTyped = false;
  /** Read out by screen readers. */
  protected readonly state = signal('');
  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  readonly #pad = computed(() => this.#start(this.canvas().nativeElement));

  constructor() {
    let started: SignaturePad | undefined;
    effect(() => (started = this.#pad()).fromData(readStrokes(this.strokes())));
    inject(DestroyRef).onDestroy(() => started?.off());
  }

  isEmpty(): boolean {
    return !this.#pad().toData().length;
  }

  /** For users who can't draw: their typed name becomes the signature, also if they type it later. */
  signAs(name: string): void {
    this.#isTyped = true;
    if (name) this.retype(name);
    this.state.set(name ? `Signed as ${name}` : 'The name that you type is your signature.');
  }

  /** Call it at each change of the typed name. */
  retype(name: string): void {
    if (!this.#isTyped) return;
    this.#pad().fromData(name.trim() ? writtenName(name.trim(), this.canvas().nativeElement) : []);
    this.drawn.emit();
  }

  clear(): void {
    this.#isTyped = false;
    this.#pad().clear();
    this.state.set('Signature cleared');
    this.drawn.emit();
  }

  /** A PNG picture. */
  toDataURL(): string {
    return this.#pad().toDataURL();
  }

  toData(): string {
    return JSON.stringify(this.#pad().toData());
  }

  #start(canvas: HTMLCanvasElement): SignaturePad {
    canvas.width = untracked(this.width);
    const pad = new SignaturePad(canvas, signOptions);
    // The library doesn't support a canvas that is shown smaller than its size, so the coordinates are scaled here.
    const points = pad as unknown as { _createPoint(x: number, y: number, pressure: number): unknown };
    const createPoint = points._createPoint.bind(pad);
    points._createPoint = (x, y, pressure) => {
      const { left, top, width } = canvas.getBoundingClientRect();
      const scale = canvas.width / width;
      return createPoint(left + (x - left) * scale, top + (y - top) * scale, pressure);
    };
    pad.addEventListener('endStroke', () => {
      this.#isTyped = false;
      this.drawn.emit();
    });
    return pad;
  }
}

function readStrokes(text: string | null | undefined): PointGroup[] {
  return parsedList<PointGroup>(text).filter((stroke) => Array.isArray(stroke?.points));
}
