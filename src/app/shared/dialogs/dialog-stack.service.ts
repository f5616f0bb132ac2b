import { InputModalityDetector } from '@angular/cdk/a11y';
// eslint-disable-next-line no-restricted-imports -- the one place that opens them
import { Dialog, type DialogConfig, type DialogRef } from '@angular/cdk/dialog';
import { createFlexibleConnectedPositionStrategy } from '@angular/cdk/overlay';
import {
  afterNextRender,
  createEnvironmentInjector,
  type EnvironmentInjector,
  inject,
  Injectable,
  Injector,
  reflectComponentType,
  type Type,
} from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { debounceTime, filter, firstValueFrom, fromEvent, merge, startWith } from 'rxjs';

import { LoginService } from '../../core/login.service';
import { formProviders } from '../forms/form-providers';
import { DIALOG_PLACE, type DialogPlace } from './dialog';
import type { Load } from './dialogs';
import { EmptyFrameComponent } from './empty-frame.component';
import { fields } from '../page/tab-stops';

/** In milliseconds: who presses no key for so long has stopped typing. */
const pause = 500;

/** In milliseconds: nobody notices that something has waited so long. */
const unnoticed = 100;

export interface Opening {
  injector: EnvironmentInjector;
  /** What had the focus, and gets it back. */
  opener: Element | null;
  data?: unknown;
  /** What a popover hangs at. */
  anchor?: HTMLElement;
  /** Tells apart two that are shown by the same component. */
  subject?: string;
}

const isComponent = (value: unknown): value is Type<unknown> =>
  typeof value === 'function' && Boolean(reflectComponentType(value as Type<unknown>));

/** The dialogs and popovers on the screen. It comes with the first of them; open one with `injectDialogs()`. */
@Injectable({ providedIn: 'root' })
export class DialogStack {
  readonly #kit = inject(Dialog);
  readonly #injector = inject(Injector);
  readonly #input = inject(InputModalityDetector);
  readonly #router = inject(Router);
  readonly #pageOpened = this.#router.events.pipe(filter((event) => event instanceof NavigationEnd));
  readonly #shown = new Set<Opening & { component: Type<unknown> }>();
  #count = 0;

  constructor() {
    const wentBack = this.#pageOpened.pipe(
      filter(() => this.#router.lastSuccessfulNavigation()?.trigger === 'popstate'),
    );
    // Left open, a dialog would lie over the sign-in page with what the former user saw.
    merge(inject(LoginService).sessionEnded, wentBack).subscribe(() => this.#kit.closeAll());
  }

  /**
   * The component of a dialog. When its code takes a while, an empty frame opens at once; when the user closes that, nothing
   * follows.
   */
  async load(source: Type<unknown> | Load, anchor?: HTMLElement): Promise<Type<unknown> | undefined> {
    if (isComponent(source)) return source;
    let frame: DialogRef<unknown, EmptyFrameComponent> | undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const closed = new Promise<undefined>((resolve) => {
      timer = setTimeout(() => {
        // The focus stays where it is.
        const place = anchor && this.#below(anchor);
        frame = this.#kit.open(EmptyFrameComponent, { autoFocus: ':not(*)', restoreFocus: false, ...place });
        frame!.closed.subscribe(() => resolve(undefined));
      }, unnoticed);
    });
    try {
      const file = await Promise.race([(source as Load)(), closed]);
      return file && Object.values(file).find(isComponent);
    } finally {
      clearTimeout(timer);
      frame?.close();
    }
  }

  async show(component: Type<unknown>, opening: Opening): Promise<unknown> {
    const { opener, subject } = opening;
    // A second click while the code was on its way.
    if ([...this.#shown].some((one) => one.component === component && one.opener === opener && one.subject === subject))
      return undefined;

    // The frame and the first list come without what fields need.
    const injector = createEnvironmentInjector(formProviders, opening.injector);
    const titleId = `dialog-title-${++this.#count}`;
    const autoFocus = this.#input.mostRecentModality === 'touch' ? 'dialog' : 'first-tabbable';
    const interrupts = opener?.matches(fields);
    const dialog = this.#kit.open(component, {
      injector,
      ariaLabelledBy: titleId,
      disableClose: true,
      closeOnNavigation: false,
      restoreFocus: opener instanceof HTMLElement ? opener : true,
      // No element: the focus stays.
      autoFocus: interrupts ? ':not(*)' : autoFocus,
      providers: (ref) => [{ provide: DIALOG_PLACE, useValue: placeOf(ref, titleId, opening.data) }],
      ...(opening.anchor && this.#below(opening.anchor)),
    });
    // A click beside it leaves the focus where it is.
    dialog.overlayRef.backdropElement?.addEventListener('mousedown', (press) => press.preventDefault());
    if (interrupts) this.#takeFocusLater(dialog, autoFocus);
    const shown = { ...opening, component };
    this.#shown.add(shown);
    // What a popover loads or is given there makes it longer: its end would leave the window.
    const growth = new ResizeObserver(() => dialog.overlayRef.updatePosition());
    if (opening.anchor) growth.observe(dialog.overlayRef.overlayElement);
    // Of a page that was on its way when the button was pressed.
    const leaving = this.#pageOpened.subscribe(() => opening.anchor?.isConnected === false && dialog.close());
    const result = await firstValueFrom(dialog.closed);
    leaving.unsubscribe();
    growth.disconnect();
    this.#shown.delete(shown);
    return result;
  }

  /** Whoever types goes on in their field, unless there is another one to type into. */
  #takeFocusLater(dialog: DialogRef, autoFocus: DialogConfig['autoFocus']): void {
    const takeFocus = async () => {
      const keys = fromEvent(document, 'keydown').pipe(startWith(undefined), debounceTime(pause));
      if (!dialog.overlayRef.overlayElement.querySelector(fields)) await firstValueFrom(keys);
      dialog.config.autoFocus = autoFocus;
      dialog.containerInstance?._recaptureFocus?.();
    };
    afterNextRender(() => void takeFocus(), { injector: this.#injector });
  }

  #below(anchor: HTMLElement): Pick<DialogConfig, 'backdropClass' | 'positionStrategy'> {
    const middle = { originX: 'center', originY: 'bottom', overlayX: 'center', overlayY: 'top', offsetY: 4 } as const;
    return {
      backdropClass: 'cdk-overlay-transparent-backdrop',
      positionStrategy: createFlexibleConnectedPositionStrategy(this.#injector, anchor)
        .withPositions([
          ...(anchor.hasAttribute('data-centers-popover') ? [middle] : []),
          { originX: 'end', originY: 'bottom', overlayX: 'end', overlayY: 'top', offsetY: 4 },
          { originX: 'end', originY: 'top', overlayX: 'end', overlayY: 'bottom', offsetY: -4 },
          { originX: 'start', originY: 'bottom', overlayX: 'start', overlayY: 'top', offsetY: 4 },
        ])
        .withFlexibleDimensions(false)
        .withViewportMargin(8),
    };
  }
}

function placeOf(dialog: DialogRef, titleId: string, data: unknown): DialogPlace {
  const place: DialogPlace = { data, titleId, close: (result) => dialog.close(result), dismiss: () => dialog.close() };
  const escape = dialog.keydownEvents.pipe(filter((event) => event.key === 'Escape'));
  merge(escape, dialog.backdropClick).subscribe(() => place.dismiss());
  return place;
}
