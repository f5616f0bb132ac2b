import {
  type AfterViewInit,
  ChangeDetectorRef,
  Component,
  DestroyRef,
  ElementRef,
  forwardRef,
  inject,
  Injector,
  input,
  output,
  signal,
  viewChild,
  ViewEncapsulation,
} from '@angular/core';
import { type ControlValueAccessor, NG_VALUE_ACCESSOR, NgControl } from '@angular/forms';
import type { Editor } from 'hugerte';

import { NoticeService } from '../../core/notices/notice.service';
import { captions } from '../fields/field';
import { bodyAsPart } from '../html/html-text';
import { ProgressComponent } from '../page/progress.component';
import { RichTextConfigService } from './rich-text-config.service';

/**
 * A form control for formatted text with tables, links and pictures. Its value is HTML. The editor is created when the user
 * comes near the field, and its code is loaded with the first one.
 */
@Component({
  selector: 'app-rich-text',
  imports: [ProgressComponent],
  template: `
    @if (loading()) {
      <app-progress aria-label="Loading the editor" />
    }
    <textarea #place hidden [attr.aria-label]="label()"></textarea>
    <small class="keys" aria-hidden="true">Toolbar: Alt + F10</small>
  `,
  styleUrl: './rich-text.component.scss',
  encapsulation: ViewEncapsulation.None,
  host: {
    '(reveal)': 'focus()',
    '(document:focusin)': 'hasFocus = $event.target === host',
    '[attr.tabindex]': 'waitsForEditor() ? 0 : null',
    '[attr.aria-busy]': 'waitsForEditor()',
  },
  providers: [{ provide: NG_VALUE_ACCESSOR, useExisting: forwardRef(() => RichTextComponent), multi: true }],
})
export class RichTextComponent implements AfterViewInit, ControlValueAccessor {
  readonly #settings = inject(RichTextConfigService).editorSettings;
  readonly #notices = inject(NoticeService);
  readonly #changes = inject(ChangeDetectorRef);
  readonly #destroy = inject(DestroyRef);
  protected readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #injector = inject(Injector);
  readonly place = viewChild.required<ElementRef<HTMLTextAreaElement>>('place');

  /** The name of the field for screen readers, and in messages about the form. */
  readonly label = input('Text');
  readonly placeholder = input('');
  /** The editor has lost the focus. */
  readonly left = output();
  readonly loading = signal(false);
  /** Whether the editor is still loading. Meanwhile this element takes the focus, and `EarlyKeys` keeps what the user types. */
  protected readonly waitsForEditor = signal(true);
  protected hasFocus = false;

  #editor?: Editor;
  #value = '';
  #inserted = '';
  #disabled = false;
  #report: (html: string) => void = () => undefined;
  #touched: () => void = () => undefined;

  async ngAfterViewInit(): Promise<void> {
    // Not in the constructor, because the control can be injected only after this component exists.
    const { control } = this.#injector.get(NgControl, null, { self: true, optional: true }) ?? {};
    if (control) captions.set(control, this.label);
    await this.#isNear();
    this.loading.set(true);
    try {
      const { hugerte } = await import('./editor-library');
      if (this.#destroy.destroyed) return;
      await hugerte.init({
        ...this.#settings,
        target: this.place().nativeElement,
        placeholder: this.placeholder(),
        iframe_aria_text: `${this.label()}. Alt + F10 leads to the toolbar`,
        setup: (editor) => this.#setUp(editor),
      });
    } catch (failure) {
      console.error(failure);
      void this.#notices.show("The editor can't be loaded. Please check your connection and open this again.");
    } finally {
      this.loading.set(false);
      this.waitsForEditor.set(false);
      if (this.hasFocus) this.focus();
    }
  }

  protected focus(): void {
    this.#editor?.focus();
  }

  /** Inserts HTML at the caret. While the editor is loading, the HTML waits for it. */
  insertContent(html: string): void {
    if (this.#editor?.initialized) this.#editor.insertContent(html);
    else this.#inserted += html;
  }

  writeValue(html: string | null | undefined): void {
    if (html === this.#value) return;
    this.#value = html ?? '';
    if (this.#editor?.initialized) this.#editor.resetContent(bodyAsPart(this.#value));
  }

  registerOnChange(report: (html: string) => void): void {
    this.#report = report;
  }

  registerOnTouched(touched: () => void): void {
    this.#touched = touched;
  }

  setDisabledState(disabled: boolean): void {
    this.#disabled = disabled;
    if (this.#editor?.initialized) this.#editor.mode.set(disabled ? 'readonly' : 'design');
  }

  /** Resolves when the field is nearly in view, so that the editor is ready when the user reaches it. */
  #isNear(): Promise<void> {
    return new Promise((resolve) => {
      const sight = new IntersectionObserver(
        (entries) => {
          if (!entries.at(-1)!.isIntersecting) return;
          sight.disconnect();
          resolve();
        },
        { scrollMargin: '1000px' },
      );
      sight.observe(this.host);
      this.#destroy.onDestroy(() => sight.disconnect());
    });
  }

  #setUp(editor: Editor): void {
    this.#editor = editor;
    this.#destroy.onDestroy(() => editor.remove());
    editor.on('init', () => {
      editor.resetContent(bodyAsPart(this.#value));
      if (this.#disabled) editor.mode.set('readonly');
      editor.on('input change undo redo', () => this.#changed(editor.getContent()));
      if (this.#inserted) editor.insertContent(this.#inserted);
    });
    editor.on('blur', () => {
      this.#touched();
      if (!this.#destroy.destroyed) this.left.emit();
    });
    this.#keepMenusInSight(editor);
  }

  /** A dialog covers everything else on the page, so the menus of the editor must be inside its element. */
  #keepMenusInSight(editor: Editor): void {
    const dialog = this.place().nativeElement.closest('.cdk-overlay-popover');
    if (!dialog) return;
    const menus = () => [...document.querySelectorAll<HTMLElement>('body > .tox-hugerte-aux')];
    const others = menus();
    editor.on('init', () => {
      const own = menus().filter((menu) => !others.includes(menu));
      dialog.append(...own);
      // Escape closes only the menu, not the dialog too.
      for (const menu of own)
        menu.addEventListener('keydown', (event) => event.key === 'Escape' && event.stopPropagation());
    });
  }

  #changed(html: string): void {
    if (html === this.#value) return;
    this.#value = html;
    this.#report(html);
    // Angular doesn't notice events inside the editor's frame, so change detection has to be requested.
    this.#changes.markForCheck();
  }
}
