import { Component, input, linkedSignal, signal } from '@angular/core';
import { type FormControl, ReactiveFormsModule } from '@angular/forms';
import { MatRadioModule } from '@angular/material/radio';

import { controlValue } from '../fields/field';
import { TextFieldComponent } from '../fields/text-field.component';
import { VideoEmbedComponent } from '../html/video-embed.component';

export type Media = 'image' | 'video';

/** What a record shows: its video, else its picture, else what the user has `chosen` in the form. */
export const mediaOf = (image: unknown, video: unknown, chosen: Media | null): Media | null =>
  video ? 'video' : image ? 'image' : chosen;

/** The choice between a picture and a video. Put the `app-picture-field` inside. */
@Component({
  selector: 'app-media-fields',
  imports: [MatRadioModule, ReactiveFormsModule, TextFieldComponent, VideoEmbedComponent],
  template: `
    <mat-radio-group aria-label="Media" [formControl]="media()">
      <b>Media:</b>
      <mat-radio-button value="image">Image</mat-radio-button>
      <mat-radio-button value="video">Video</mat-radio-button>
    </mat-radio-group>
    @if (chosen() === 'image') {
      <ng-content />
    } @else if (chosen() === 'video') {
      <app-text-field
        hint="Enter the full embed code from Youtube or Vimeo, not just the URL."
        [label]="videoLabel()"
        [control]="video()"
        (focusin)="typing.set(true)"
        (focusout)="typing.set(false)"
      />
      <app-video-embed [code]="previewed()" />
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 0.5rem;
    }
    mat-radio-group {
      display: flex;
      align-items: center;
      gap: 0.75rem;
    }
  `,
})
export class MediaFieldsComponent {
  readonly media = input.required<FormControl<Media | null>>();
  /** The embed code. */
  readonly video = input.required<FormControl<string | null>>();
  readonly videoLabel = input('Video Embed');

  protected readonly chosen = controlValue(this.media);
  readonly #video = controlValue(this.video);
  protected readonly typing = signal(false);
  /** The embed code for the preview. It changes when the user leaves the field, not at every key. */
  protected readonly previewed = linkedSignal<{ isTyping: boolean; entered: string | null }, string | null>({
    source: () => ({ isTyping: this.typing(), entered: this.#video() }),
    computation: ({ isTyping, entered }, before) => (isTyping && before ? before.value : entered),
  });
}
