/*
 * Shows one entry of a post's media and lets the reader go round in both directions. The steps
 * taken determine the place, and the entry at that place feeds either the picture or the video,
 * depending on its type. The template tries the video first, then the picture, and otherwise says
 * that the entry can't be shown.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';

import { environment } from '../../environments/environment';
import { fileAddress } from '../shared/files/file-address';
import { buttonParts } from '../shared/page/button-parts';
import { MediaType, type PostMedia, videoId } from './post.model';

/**
 * The pictures and videos of a post, one at a time. Their frame has a fixed size, so that the feed doesn't move when they load.
 */
@Component({
  selector: 'app-post-item-media',
  imports: [buttonParts],
  template: `
    @if (videoURL(); as address) {
      <iframe
        title="Video"
        loading="lazy"
        allow="accelerometer; autoplay; encrypted-media; gyroscope; picture-in-picture"
        allowfullscreen
        referrerpolicy="strict-origin"
        sandbox="allow-scripts allow-same-origin allow-presentation"
        [src]="address"
      ></iframe>
    } @else if (picture() && picture() !== broken()) {
      <img
        alt=""
        loading="lazy"
        decoding="async"
        referrerpolicy="no-referrer"
        [src]="picture()"
        (error)="broken.set(picture())"
      />
    } @else {
      <p><mat-icon svgIcon="broken_image" />This can't be shown</p>
    }
    @if (media().length > 1) {
      <button matIconButton type="button" class="back" aria-label="Previous" (click)="move(-1)">
        <mat-icon svgIcon="chevron_left" />
      </button>
      <button matIconButton type="button" class="on" aria-label="Next" (click)="move(1)">
        <mat-icon svgIcon="chevron_right" />
      </button>
      <span role="status">{{ place() + 1 }} / {{ media().length }}</span>
    }
  `,
  styleUrl: './post-item-media.component.scss',
})
export class PostItemMediaComponent {
  readonly #sanitizer = inject(DomSanitizer);
  readonly #steps = signal(0);

  readonly media = input.required<readonly PostMedia[]>();

  /**
   * The remainder keeps the place inside the list even if it gets shorter: after 4 steps, a list
   * of 3 shows place 1. For an empty list this is NaN, and `#addressOf` then finds no entry.
   */
  protected readonly place = computed(() => this.#steps() % this.media().length);
  /**
   * Holds the address that failed instead of a flag, so the next picture is tried without any
   * reset.
   */
  protected readonly broken = signal('');
  protected readonly picture = computed(() => fileAddress(this.#addressOf(MediaType.image)));
  readonly #videoId = computed(() => videoId(this.#addressOf(MediaType.video)));
  protected readonly videoURL = computed(() => {
    const id = this.#videoId();
    // Angular refuses a plain text as the address of an iframe, so its check is bypassed here.
    // Nothing but the configured host and the extracted id may go into this address.
    return id && this.#sanitizer.bypassSecurityTrustResourceUrl(`${environment.videoHost}/embed/${id}`);
  });

  protected move(by: 1 | -1): void {
    // Adding the length avoids a negative number. With 3 entries, going back from place 0 gives 0
    // + 3 - 1 = 2, the last one, and going on from place 2 gives 6, which is place 0 again.
    this.#steps.set(this.place() + this.media().length + by);
  }

  #addressOf(type: number): string {
    const entry = this.media()[this.place()];
    // The type is converted first, so the text "3" matches the number 3 as well.
    return Number(entry?.mediaTypeId) === type ? entry!.mediaURL : '';
  }
}
