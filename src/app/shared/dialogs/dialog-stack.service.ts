import { InputModalityDetector } from '@angular/cdk/a11y';
// eslint-disable-next-line no-restricted-imports -- the only file that opens dialogs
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
import { debounceTime, filter, firstValueFrom, fromEvent, merge, skipUntil, startWith } from 'rxjs';

import { UnsavedForms } from '../../core/requests/unsaved-forms';
import { LoginService } from '../../core/session/login.service';
import { formProviders } from '../fields/form-providers';
import { DIALOG_PLACE, type DialogPlace } from './dialog';
import type { Load } from './dialogs';
import { EmptyFrameComponent } from './empty-frame.component';
import { fields } from '../page/tab-stops';

/** A user who presses no key for this time has stopped typing. In milliseconds. */
const pause = 500;

/** Users don't notice a delay of this length. In milliseconds. */
const unnoticed = 100;

export interface Opening {
  injector: EnvironmentInjector;
  /** The element that had the focus before. It gets the focus back when the dialog closes. */
  opener: Element | null;
  data?: unknown;
  /** The button that a popover is shown at. A dialog has none. */
  anchor?: HTMLElement;
  /** Distinguishes two dialogs with the same component, such as two questions. */
  subject?: string;
}

const isEscape = ({ key }: KeyboardEvent) => key === 'Escape';

const isComponent = (value: unknown): value is Type<unknown> =>
  typeof value === 'function' && Boolean(reflectComponentType(value as Type<unknown>));

/** Opens dialogs and popovers. It is lazy-loaded with the first one, so use `injectDialogs()` instead of this class. */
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
    // An open dialog would show the data of the previous user over the sign-in page, or ask about changes that were given up.
    merge(inject(LoginService).sessionEnded, wentBack, inject(UnsavedForms).givenUp).subscribe(() =>
      this.#kit.closeAll(),
    );
  }

  /**
   * Loads the component of a dialog. If this takes a while, an empty frame with a progress bar is shown. Escape closes it, and
   * then the dialog isn't opened. A click beside it doesn't: it is mostly an impatient second click on the button.
   */
  async load(source: Type<unknown> | Load, anchor?: HTMLElement): Promise<Type<unknown> | undefined> {
    if (isComponent(source)) return source;
    let frame: DialogRef<unknown, EmptyFrameComponent> | undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const closed = new Promise<undefined>((resolve) => {
      timer = setTimeout(() => {
        // This selector matches no element, so the focus stays where it is.
        const place = anchor && this.#below(anchor);
        const focus = { autoFocus: ':not(*)', restoreFocus: false };
        frame = this.#kit.open(EmptyFrameComponent, { ...focus, disableClose: true, ...place });
        frame!.keydownEvents.pipe(filter(isEscape)).subscribe(() => frame!.close());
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
    // The user has clicked a second time while the code was loading.
    if (
      [...this.#shown].some(
        (open) => open.component === component && open.opener === opener && open.subject === subject,
      )
    )
      return undefined;

    // The providers for form fields are not in the root injector, to keep the first page small.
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
      // This selector matches no element, so the focus stays where it is.
      autoFocus: interrupts ? ':not(*)' : autoFocus,
      providers: (ref) => [{ provide: DIALOG_PLACE, useValue: this.#placeOf(ref, titleId, opening.data) }],
      ...(opening.anchor && this.#below(opening.anchor)),
    });
    // A click on the backdrop must not take the focus out of the dialog.
    dialog.overlayRef.backdropElement?.addEventListener('mousedown', (press) => press.preventDefault());
    if (interrupts) this.#takeFocusLater(dialog, autoFocus);
    const shown = { ...opening, component };
    this.#shown.add(shown);
    // A popover that grows after it was opened must stay inside the window.
    const growth = new ResizeObserver(() => dialog.overlayRef.updatePosition());
    if (opening.anchor) growth.observe(dialog.overlayRef.overlayElement);
    // A navigation that was already running can remove the button of this popover. Then close it.
    const leaving = this.#pageOpened.subscribe(() => opening.anchor?.isConnected === false && dialog.close());
    const result = await firstValueFrom(dialog.closed);
    leaving.unsubscribe();
    growth.disconnect();
    this.#shown.delete(shown);
    return result;
  }

  /**
   * Doesn't interrupt a user who is typing in the page: a dialog without fields takes the focus only after a pause. A dialog
   * with fields takes it at once.
   */
  #takeFocusLater(dialog: DialogRef, autoFocus: DialogConfig['autoFocus']): void {
    const takeFocus = async () => {
      const keys = fromEvent(document, 'keydown').pipe(startWith(undefined), debounceTime(pause));
      if (!dialog.overlayRef.overlayElement.querySelector(fields)) await firstValueFrom(keys);
      dialog.config.autoFocus = autoFocus;
      dialog.containerInstance?._recaptureFocus?.();
    };
    // With the injector of the dialog, nothing happens if it closes before it is drawn.
    afterNextRender(() => void takeFocus(), { injector: dialog.componentRef!.injector });
  }

  #placeOf(dialog: DialogRef, titleId: string, data: unknown): DialogPlace {
    const place: DialogPlace = {
      data,
      titleId,
      close: (result) => dialog.close(result),
      dismiss: () => dialog.close(),
    };
    // Until the user can see the dialog, Escape and clicks are meant for something else, such as an open list.
    const drawn = new Promise<void>((resolve) => afterNextRender(resolve, { injector: this.#injector }));
    merge(dialog.keydownEvents.pipe(filter(isEscape)), dialog.backdropClick)
      .pipe(skipUntil(drawn))
      .subscribe(() => place.dismiss());
    return place;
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
