/*
 * Shows an item's picture, its video, or both if both are set. The message about missing media
 * appears when neither has a value; null and an empty text both count as no value.
 */
import { Component, input } from '@angular/core';

import { PictureBoxComponent } from '../../shared/files/picture-box.component';
import { VideoEmbedComponent } from '../../shared/html/video-embed.component';

@Component({
  selector: 'item-media',
  imports: [PictureBoxComponent, VideoEmbedComponent],
  template: `
    <b>Media: </b>
    @if (image()) {
      <app-picture-box [picture]="image()" />
    }
    @if (video()) {
      <app-video-embed [code]="video()" />
    } @else if (!image()) {
      <span>This item has no image or video.</span>
    }
  `,
  styles: 'app-picture-box, app-video-embed { display: block; margin-top: 0.25rem; }',
})
export class ItemMediaComponent {
  readonly image = input.required<string | null>();
  readonly video = input.required<string | null>();
}
