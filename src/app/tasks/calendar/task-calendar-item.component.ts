import { Component } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

import { ShownDatePipe } from '../../shared/dates/shown-date.pipe';
import { LinkDirective } from '../../shared/page/link.directive';
import { MarkComponent } from '../../shared/page/mark.component';
import { TaskListItemComponent } from '../board/task-list-item.component';

/**
 * A card in the calendar. It is a smaller version of the board's card, without people, checkbox, labels, due date and message.
 */
@Component({
  selector: 'task-calendar-item',
  imports: [LinkDirective, MarkComponent, MatIcon, ShownDatePipe],
  templateUrl: '../board/task-list-item.component.html',
  styleUrls: ['../board/task-list-item.component.scss', './task-calendar-item.component.scss'],
})
export class TaskCalendarItemComponent extends TaskListItemComponent {
  protected override readonly onBoard = false;
}
