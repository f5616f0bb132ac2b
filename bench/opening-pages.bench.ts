import { asUser, clickTime, median, report, slowDown } from './bench.ts';

/** What is clicked on the page of the line before, what stands there once the page is of use, and the limit in ms. */
const pages: [name: string, link: string, content: string, limit: number][] = [
  ['the staff chat', 'nav a[href="/main/internal-chat"]', 'main a[href^="/main/internal-chat/"]', 100],
  ['the feed', 'nav a[href="/main/posts"]', 'app-post-item article', 100],
  ['the surveys', 'nav a[href="/main/manage/surveys"]', 'app-survey-root tbody tr', 100],
  ['the companies', 'nav a[href="/main/manage/company"]', 'table.list tbody tr', 100],
  ['the messages', 'nav a[href="/main/manage/messages"]', 'app-messages-listing tbody tr', 100],
  ['the documents', 'nav a[href="/main/manage/documents"]', 'app-document-list tbody tr', 100],
  ['the rooms', 'nav a[href="/main/administration/rooms"]', 'rooms-manage .opens', 100],
  ['the buildings', 'nav a[href="/main/administration/buildings"]', 'app-building-structure tbody tr', 100],
  ['the booking widget', 'nav a[href="/main/administration/bookingwidget"]', 'app-widget-setting', 100],
  ['the rate grid', 'nav a[href="/main/manage/rates"]', 'app-rates-listing app-empty-state', 100],
  ['the rate templates', 'nav a[href$="rates-templates/list"]', 'app-rates-templates-list tbody tr', 100],
  ['the discount templates', 'nav a[href$="discount-templates/list"]', 'app-discount-templates-list tbody tr', 100],
  ['the users', 'nav a[href="/main/administration/users"]', 'app-user tbody tr', 100],
  ['the offers', 'nav a[href="/main/manage/offers"]', 'app-offer-view tbody tr', 100],
  ['the services', 'nav a[href="/main/administration/services"]', 'app-services-view-services tbody tr', 100],
  ['the info', 'nav a[href="/main/administration/info"]', 'app-info-view .order-handle', 100],
  ['the dining rooms', 'nav a[href$="/dining-rooms"]', 'app-dining-rooms app-list-state app-edit-panel', 100],
  [
    'the review sites',
    'nav a[href$="/external-review-sites"]',
    'app-external-review-sites app-list-state app-edit-panel',
    100,
  ],
  ['the loyalty statuses', 'nav a[href$="/loyalty"]', 'app-loyalty app-list-state app-edit-panel', 100],
  ['the payment methods', 'nav a[href$="/paymenttype"]', 'app-paymenttype-list tbody tr', 100],
  ['the import', 'nav a[href$="/guest-import"]', 'app-guest-import tbody tr', 100],
  ['the import templates', 'nav a[href$="/import-email"]', 'app-import-email-list tbody tr', 100],
  ['the browser extension', 'nav a[href$="/extension-config"]', 'app-extension-labels .row', 100],
  ['the voice assistant', 'nav a[href="/main/alexa"]', 'app-voice-response textarea', 100],
  ['the configuration', 'nav a[href="/main/administration/configuration"]', 'config-option', 100],
  ['the invoices', 'nav a[href="/main/invoices"]', 'app-invoice-status', 100],
  ['the reports', 'nav a[href="/main/reports"]', 'app-report-item', 100],
  ['the item templates', 'nav a[href="/main/invoices/templates"]', 'app-invoice-item-template-list tbody tr', 100],
  ['the financial schedules', 'nav a[href="/main/invoices/schedules"]', 'app-invoice-item-schedule-list tbody tr', 100],
  ['the invoice schedules', 'nav a[href="/main/manage/invoice-schedule"]', 'app-invoice-schedule-list tbody tr', 100],
  ['the tax rates', 'nav a[href="/main/invoices/tax-rates"]', 'app-invoice-tax-rates tbody tr', 100],
  ['the financial lists', 'nav a[href="/main/invoices/financial-lists/view"]', 'app-finanicial-lists tbody tr', 100],
  ['the ledger', 'nav a[href="/main/invoices/ledger"]', 'app-post-dates tbody tr', 100],
  ['the dashboard', 'nav a[href="/main/dashboard/rooms"]', 'app-timeline .rows:not(.stale) app-dashboard-item', 100],
  ['the expenses', 'nav a[href="/main/invoices/expenses/list"]', 'app-expenses-list tbody tr', 100],
  ['the automation rules', 'nav a[href="/main/automation"]', 'app-workflowengine article', 100],
  ['the rule catalogue', 'nav a[href="/main/automation/catalog"]', 'app-workflowengine-catalog mat-select', 100],
  [
    'the rule report',
    'nav a[href="/main/automation/report"]',
    'app-workflowengine-report :is(td, app-empty-state)',
    100,
  ],
  ['the contacts', 'nav a[href="/main/records/contacts"]', 'app-contact-record', 70],
  ['the stays', 'nav a[href="/main/records/1/list"]', 'app-stay-record', 70],
  ['a stay', 'app-stay-record a[href^="/main/records/guest/"]', 'app-record-journey :is(li, app-empty-state)', 100],
];

const latency = 100;

await asUser('admin@demo.test', async (page) => {
  /** The usual time of each page over so many walks through all of them. */
  async function walk(rounds: number): Promise<number[]> {
    const times = pages.map((): number[] => []);
    for (let round = 0; round < rounds; round++) {
      for (const [index, [, link, content]] of pages.entries())
        times[index]!.push(await clickTime(page, link, content));
    }
    return times.map(median);
  }

  const [first, again] = [await walk(1), await walk(5)];
  await slowDown(page, { latency });
  const far = await walk(3);
  for (const [index, [name, , , limit]] of pages.entries()) {
    report(`from the click to ${name}, first time`, first[index]!, 'ms');
    report(`from the click to ${name}, again`, again[index]!, 'ms', limit);
    report(`from the click to ${name}, with a round trip of ${latency} ms`, far[index]!, 'ms', 200, latency);
  }
});
