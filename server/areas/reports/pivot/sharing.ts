import { ReportShareStatus } from '../../../../src/app/reports/report.model.ts';
import { ownUsers } from '../../../platform/accounts.ts';
import { field, type Sent } from '../../../platform/fields.ts';
import { escapeHtml } from '../../../platform/html.ts';
import type { Asker } from '../../../platform/owned.ts';
import { Refusal } from '../../../platform/refusal.ts';
import { postReaders, posts } from '../../posts/posts.service.ts';
import { type PivotReport, pivotReports, place, placements } from '../stored.ts';
import { findLevel } from './data-objects.ts';

export const sharedWithField = field
  .list({ puserId: field.idOf(ownUsers) })
  .map((pairs) => pairs.map(({ puserId }) => puserId))
  .sentAs('customerwithuser');

export const sharing = {
  sharestatusId: field.oneOf(Object.values(ReportShareStatus)).optional(),
  isNotify: field.flag(),
  notificationmessage: field.text(1000).or(''),
};

/** Shares a report with exactly these users. Users who lose access also lose the report on their page. */
export function share(asker: Asker, report: PivotReport, userIds: number[], how: Sent<typeof sharing>): PivotReport {
  const { store } = asker;
  const sharedWith = [...new Set(userIds)].filter((id) => id !== report.userId);
  if (sharedWith.length && !how.sharestatusId) throw new Refusal(400, 'Choose how the report is shared');
  for (const { id, userId } of placements(store).by('reportId', report.id)) {
    if (userId !== report.userId && !sharedWith.includes(userId)) placements(store).remove(id);
  }
  const readers = sharedWith
    .map((id) => ({ store, user: ownUsers.get(asker, id) }))
    .filter((reader) => findLevel(reader, report.levels));
  if (how.isNotify && readers.length) notify(asker, report, readers, how.notificationmessage);
  // Put the report on the page of new readers, because the notification leads there. Users who have removed it don't get it
  // again.
  const isReport = how.sharestatusId === ReportShareStatus.report;
  const added = isReport ? readers.filter(({ user }) => !report.sharedWith.includes(user.id)) : [];
  for (const reader of added) place(reader, { reportId: report.id, reportgroupId: null });
  return pivotReports(store).update(report.id, {
    sharedWith,
    sharestatusId: sharedWith.length ? how.sharestatusId : null,
  });
}

/** Notifies readers of a shared report. The notification under the bell leads to the reports page. */
function notify({ store, user }: Asker, report: PivotReport, readers: Asker[], message: string): void {
  const post = posts(store).insert({
    customerId: user.customerId,
    postTypeId: 1,
    title: `${ownUsers.nameOf(store, user.id)} shared the report "${report.reportname}"`,
    body: `<p>${escapeHtml(message)}</p>`,
    languageCode: user.languageCode,
    startShowing: new Date().toISOString(),
    stopShowing: null,
    active: 1,
    sticky: 0,
    systemOrder: 999,
    allowComments: 0,
    createdBy: user.id,
    reportId: report.id,
  });
  for (const reader of readers)
    postReaders(store).insert({ postId: post.id, userId: reader.user.id, clearnotification: 0, readUpTo: 0 });
}
