/*
 * Measures the time from the click on a link to the content of the page behind it, for a fixed
 * round of pages. The pages form a chain: each link has to be present on the page opened before
 * it, and the last page has to offer the first link again for the next round. Three walks use the
 * same browser page, the first for a first visit, the second for repeated visits and the third
 * with a slower connection. The results find their names by their position in the list, so the
 * order matters throughout.
 */
import { asUser, clickTime, median, report, slowDown } from './bench.ts';

/** The link to click on the previous page, and the element that shows that the page is ready. */
const pages: [name: string, link: string, content: string][] = [
  ['the staff chat', 'nav a[href="/main/internal-chat"]', 'main a[href^="/main/internal-chat/"]'],
  ['the feed', 'nav a[href="/main/posts"]', 'app-post-item article'],
  ['the surveys', 'nav a[href="/main/manage/surveys"]', 'app-survey-root tbody tr'],
  ['the companies', 'nav a[href="/main/manage/company"]', 'table.list tbody tr'],
  ['the messages', 'nav a[href="/main/manage/messages"]', 'app-messages-listing tbody tr'],
  ['the documents', 'nav a[href="/main/manage/documents"]', 'app-document-list tbody tr'],
  ['the rooms', 'nav a[href="/main/administration/rooms"]', 'rooms-manage .opens'],
  ['the buildings', 'nav a[href="/main/administration/buildings"]', 'app-building-structure tbody tr'],
  ['the booking widget', 'nav a[href="/main/administration/bookingwidget"]', 'app-widget-setting'],
  ['the rate grid', 'nav a[href="/main/manage/rates"]', 'app-rates-listing app-empty-state'],
  ['the rate templates', 'nav a[href$="rates-templates/list"]', 'app-rates-templates-list tbody tr'],
  ['the discount templates', 'nav a[href$="discount-templates/list"]', 'app-discount-templates-list tbody tr'],
  ['the users', 'nav a[href="/main/administration/users"]', 'app-user tbody tr'],
  ['the offers', 'nav a[href="/main/manage/offers"]', 'app-offer-view tbody tr'],
  ['the services', 'nav a[href="/main/administration/services"]', 'app-services-view-services tbody tr'],
  ['the info', 'nav a[href="/main/administration/info"]', 'app-info-view .order-handle'],
  ['the dining rooms', 'nav a[href$="/dining-rooms"]', 'app-dining-rooms app-list-state app-edit-panel'],
  [
    'the review sites',
    'nav a[href$="/external-review-sites"]',
    'app-external-review-sites app-list-state app-edit-panel',
  ],
  ['the loyalty statuses', 'nav a[href$="/loyalty"]', 'app-loyalty app-list-state app-edit-panel'],
  ['the payment methods', 'nav a[href$="/paymenttype"]', 'app-paymenttype-list tbody tr'],
  ['the import', 'nav a[href$="/guest-import"]', 'app-guest-import tbody tr'],
  ['the import templates', 'nav a[href$="/import-email"]', 'app-import-email-list tbody tr'],
  ['the browser extension', 'nav a[href$="/extension-config"]', 'app-extension-labels .row'],
  ['the voice assistant', 'nav a[href="/main/alexa"]', 'app-voice-response textarea'],
  ['the configuration', 'nav a[href="/main/administration/configuration"]', 'config-option'],
  ['the invoices', 'nav a[href="/main/invoices"]', 'app-invoice-status'],
  ['the reports', 'nav a[href="/main/reports"]', 'app-report-item'],
  ['the item templates', 'nav a[href="/main/invoices/templates"]', 'app-invoice-item-template-list tbody tr'],
  ['the financial schedules', 'nav a[href="/main/invoices/schedules"]', 'app-invoice-item-schedule-list tbody tr'],
  ['the invoice schedules', 'nav a[href="/main/manage/invoice-schedule"]', 'app-invoice-schedule-list tbody tr'],
  ['the tax rates', 'nav a[href="/main/invoices/tax-rates"]', 'app-invoice-tax-rates tbody tr'],
  ['the financial lists', 'nav a[href="/main/invoices/financial-lists/view"]', 'app-finanicial-lists tbody tr'],
  ['the ledger', 'nav a[href="/main/invoices/ledger"]', 'app-post-dates tbody tr'],
  ['the dashboard', 'nav a[href="/main/dashboard/rooms"]', 'app-timeline .rows:not(.stale) app-dashboard-item'],
  ['the expenses', 'nav a[href="/main/invoices/expenses/list"]', 'app-expenses-list tbody tr'],
  ['the automation rules', 'nav a[href="/main/automation"]', 'app-workflowengine article'],
  ['the rule catalogue', 'nav a[href="/main/automation/catalog"]', 'app-workflowengine-catalog mat-select'],
  ['the rule report', 'nav a[href="/main/automation/report"]', 'app-workflowengine-report :is(td, app-empty-state)'],
  ['the contacts', 'nav a[href="/main/records/contacts"]', 'app-contact-record'],
  ['the stays', 'nav a[href="/main/records/1/list"]', 'app-stay-record'],
  ['a stay', 'app-stay-record a[href^="/main/records/guest/"]', 'app-record-journey :is(li, app-empty-state)'],
];

/**
 * Milliseconds that a round trip takes in the last walk. The same number appears in the text of
 * the report.
 */
const latency = 100;
/** The limit in milliseconds. It is lower for a stay, because staff open stays most often. */
const limitOf = (name: string) => (name === 'a stay' ? 60 : 70);

await asUser('admin@demo.test', async (page) => {
  /** Opens all pages this number of times, and returns the median time of each page. */
  async function walk(rounds: number): Promise<number[]> {
    // Makes a separate list of times for each page, in the order of the pages. Filling an array
    // with one shared list would mix the times of all pages.
    const times = pages.map((): number[] => []);
    // Goes through all pages before the next round starts, so a page is opened again only after
    // all others. A walk of 9 rounds gives 9 times for each page.
    for (let round = 0; round < rounds; round++) {
      // Only the link and the content matter here. The index puts the time into the list of the
      // same page.
      for (const [index, [, link, content]] of pages.entries())
        times[index]!.push(await clickTime(page, link, content));
    }
    // Here map also passes the index and the whole array, so a second parameter of median would
    // receive the index.
    return times.map(median);
  }

  // The two walks run one after the other, because the second await starts only when the first has
  // ended. So every page has been opened once before the repeated visits are measured. The median
  // of the first walk is simply its single time.
  const [first, again] = [await walk(1), await walk(9)];
  // Nothing takes the delay back afterwards, so the walks without it have to come before this
  // line.
  await slowDown(page, { latency });
  const far = await walk(3);
  for (const [index, [name]] of pages.entries()) {
    // The first visit is reported without a limit.
    report(`from the click to ${name}, first time`, first[index]!, 'ms');
    report(`from the click to ${name}, again`, again[index]!, 'ms', limitOf(name));
    // All pages pass the same limit here, the stay too, as limitOf serves only the repeated
    // visits.
    report(`from the click to ${name}, with a round trip of ${latency} ms`, far[index]!, 'ms', 200, latency);
  }
});
