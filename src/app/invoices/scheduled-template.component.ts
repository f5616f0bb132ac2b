/*
 * Shows one link between a template and a schedule: both names with links to their pages, the
 * buttons, and next to them whatever the parent projects as content. The component holds no state
 * and sends no requests. Data comes in through the inputs, and a click goes out as `create` or
 * `remove`, so the parent has to carry out the action and pass in new inputs afterwards.
 */
import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';
import { RouterLink } from '@angular/router';

/** A template of charges or expenses with its schedule. Its content is what the server makes of the two. */
@Component({
  selector: 'app-scheduled-template',
  imports: [MatButton, MatIcon, MatIconButton, MatTooltip, RouterLink],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { role: 'article' },
  template: `
    <div>
      <div class="line">
        <a matIconButton matTooltip="Template" aria-label="Template" [routerLink]="templateLink()">
          <mat-icon svgIcon="file_copy" />
        </a>
        {{ templateName() }}
      </div>
      <div class="line">
        <a
          matIconButton
          matTooltip="Schedule"
          aria-label="Schedule"
          [routerLink]="['/main/invoices/schedules', scheduleId()]"
        >
          <mat-icon svgIcon="schedule" />
        </a>
        {{ scheduleName() }}
      </div>
      <!-- The second half of a double click would hit the period after the next, or the entry below. -->
      <div class="line buttons">
        @if (createText()) {
          <button matButton="tonal" type="button" (click)="$event.detail > 1 || create.emit()">
            {{ createText() }}
          </button>
        }
        <button matButton class="warn" type="button" (click)="$event.detail > 1 || remove.emit()">DELETE</button>
      </div>
    </div>
    <div class="checks"><ng-content /></div>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(min(15rem, 100%), 1fr));
      gap: 0.75rem;
      margin-bottom: 1rem;
      padding-bottom: 1rem;
      border-bottom: 1px solid var(--mat-sys-outline-variant);
      font: var(--mat-sys-body-medium);
      letter-spacing: 0;
    }
    .line {
      display: flex;
      align-items: center;
      gap: 0.25rem 0.5rem;
    }
    a {
      flex: none;
    }
    .buttons {
      flex-wrap: wrap;
      margin-top: 0.5rem;
    }
    .checks {
      display: grid;
      align-content: start;
      gap: 0.5rem;
    }
  `,
})
export class ScheduledTemplateComponent {
  readonly templateName = input.required<string>();
  /**
   * The parent supplies the whole address of the template, whereas the address of the schedule is
   * built in the markup from `scheduleId`.
   */
  readonly templateLink = input.required<string>();
  readonly scheduleName = input.required<string>();
  readonly scheduleId = input.required<number>();
  /** Empty where there is nothing to create. */
  readonly createText = input('');
  /**
   * Both outputs carry no value, so the parent must know which entry it bound them to. A single
   * click has `detail` 1 and a key press 0, and both emit; the second click of a double click has
   * 2 and is dropped.
   */
  readonly create = output();
  /**
   * Emits on the first click without asking, so any confirmation is up to the parent.
   */
  readonly remove = output();
}
