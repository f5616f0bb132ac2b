import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';

import { NoticeService } from '../../core/notices/notice.service';
import { OpenTaskService } from '../open-task.service';
import { TaskWorkService } from '../task-work.service';

/** The target of the link in a notification. It acknowledges the task and opens its form. */
@Component({ selector: 'app-task-acknowledgement', template: '' })
export class TaskAcknowledgementComponent {
  constructor() {
    const [notices, router] = [inject(NoticeService), inject(Router)];
    const task = inject(OpenTaskService).activeTask()!;
    const goOn = () => void router.navigate(['/main/task', task.maintenanceId, 'update'], { replaceUrl: true });
    if (task.acknowledgeuserId) {
      void notices.show('Task is already acknowledged');
      goOn();
      return;
    }
    inject(TaskWorkService)
      .acknowledgeTask(task)
      .pipe(takeUntilDestroyed())
      .subscribe({ next: goOn, error: (failure: unknown) => notices.failed(failure) });
  }
}
