/*
 * Lets guest messages contain report tables, by offering a placeholder for each report and filling
 * it when a message is rendered. The report is looked up and computed with the rights of the
 * sender, and its table is then written both as HTML and as plain text.
 */
import { shownMoney } from '../../../src/app/shared/money/money.model.ts';
import { escapeHtml } from '../../platform/html.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { addTokens, type Filled } from '../guest-messages/render.service.ts';
import { reportsFor } from './catalogue/catalogue.ts';
import { firstParameters, type ReportTable, totalsOf } from './report.ts';

/**
 * Placeholders such as "[report.1|start=2030-01-31:roomtypes=3,5]". They are replaced by the report's table, with the data that
 * the sender may see.
 */
export function addReportTokens(server: Server): void {
  addTokens(server, {
    name: 'report',
    offers: (asker) => [
      {
        title: 'Reports',
        values: reportsFor(asker).map((report) => ({
          title: report.reportname,
          value: { reportId: report.reportId, title: report.reportname, parameters: firstParameters(asker, report) },
        })),
      },
    ],
    fill(field, { sender }) {
      if (!sender) return '';
      const asker = { store: server.store, user: sender };
      // The text 1|start=2030-01-31:roomtypes=3,5 gives the id 1 and the values start = 2030-01-31
      // and roomtypes = 3,5. Values therefore can't contain a bar, a colon or an equals sign.
      const [id, pairs = ''] = field.split('|');
      const report = reportsFor(asker).find(({ reportId }) => String(reportId) === id);
      const chosen = Object.fromEntries(pairs.split(':').map((pair) => pair.split('='))) as Record<string, string>;
      try {
        return report && written(report.compute(asker, chosen));
      } catch (failure) {
        // A placeholder with invalid parameters is kept, so that it is visible in the preview.
        if (failure instanceof Refusal) return undefined;
        // Only a refusal stands for invalid parameters; other failures must not pass as a kept
        // placeholder.
        throw failure;
      }
    },
  });
}

const cellStyle = 'border: 1px solid #d0d5dd; padding: 4px 8px; text-align: left';

function written(table: ReportTable): Filled {
  const { labels, tabulardata, moneyColumns = [] } = table;
  // Without totals the empty array disappears in flat(), so no blank row is added. Cells follow
  // the labels, which leaves out extra fields such as ids, and columns without a total stay empty.
  const rows = [...tabulardata, totalsOf(table) ?? []]
    .flat()
    .map((row) =>
      labels.map((label) => (moneyColumns.includes(label) ? shownMoney(row[label]) : String(row[label] ?? ''))),
    );
  // Every cell is escaped here, headings included, because names in a report may contain HTML
  // characters.
  const line = (tag: string, cells: string[]) =>
    `<tr>${cells.map((cell) => `<${tag} style="${cellStyle}">${escapeHtml(cell)}</${tag}>`).join('')}</tr>`;
  const body = rows.map((row) => line('td', row)).join('');
  return {
    html: `<table style="border-collapse: collapse"><thead>${line('th', labels)}</thead><tbody>${body}</tbody></table>`,
    text: [labels, ...rows].map((cells) => cells.join(' | ')).join('\n'),
  };
}
