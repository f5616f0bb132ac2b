/*
 * Lists the voice assistant's answers as cards and loads them when the page opens. The rows live
 * in the root service, where a card's save replaces its entry, so page and cards work on the same
 * list.
 */
import { Component, inject } from '@angular/core';

import { FieldHintPipe } from '../shared/fields/field-hint.pipe';
import { ListPageComponent } from '../shared/lists/list-page.component';
import { VoiceResponseComponent } from './voice-response.component';
import { VoiceResponseService } from './voice-response.service';

/**
 * The name is the track key because an entry can lack an id until its first save; the card thus
 * survives that save. Where there is less room than 26rem, a column shrinks to 100% instead of
 * overflowing.
 */
@Component({
  selector: 'app-alexa',
  imports: [FieldHintPipe, ListPageComponent, VoiceResponseComponent],
  template: `
    <app-list-page heading="Voice Assistant" what="intents" icon="mic" [list]="service.responses">
      <p aboveList class="field-hint">{{ 'otherProgram' | fieldHint }}</p>
      <div class="cards">
        @for (entry of service.responses.rows(); track entry.voicecommandname) {
          <app-voice-response [entry]="entry" />
        }
      </div>
    </app-list-page>
  `,
  styles: `
    .cards {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(26rem, 100%), 1fr));
      gap: 1rem;
    }
  `,
})
export class AlexaComponent {
  readonly service = inject(VoiceResponseService);

  constructor() {
    this.service.get();
  }
}
