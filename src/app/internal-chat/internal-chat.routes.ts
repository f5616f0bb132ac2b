/*
 * Places the conversation of one group as a child inside the tab of the staff chat, and lets a
 * guard decide beforehand whether its address may open.
 */
import type { Routes } from '@angular/router';

import { TopicMemberGuard } from '../core/routing/access-guards';
import { InternalChatTabComponent } from './internal-chat-tab.page';
import { InternalTopicChatComponent } from './internal-topic-chat.page';

export const internalChatRoutes: Routes = [
  {
    path: '',
    component: InternalChatTabComponent,
    children: [
      {
        path: ':topicId',
        component: InternalTopicChatComponent,
        canActivate: [TopicMemberGuard],
        data: { reused: true },
      },
    ],
  },
];
