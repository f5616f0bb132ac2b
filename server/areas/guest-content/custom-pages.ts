/*
 * Lists and saves a customer's own pages for the guests' app. Pages are stored under a plain id,
 * which is renamed on the way out and resolved to a record on the way in. Both endpoints are for
 * admins.
 */
import type { CustomPage } from '../../../src/app/custom-pages/custom-page.model.ts';
import { field } from '../../platform/fields.ts';
import { Owned, type OwnedRecord } from '../../platform/owned.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { savingTexts } from '../guest-messages/saved-texts.service.ts';
import { holdsPlaceholders } from '../labels/texts.service.ts';

type StoredPage = OwnedRecord & Omit<CustomPage, 'customPageId'>;

export const customPages = (store: Store) => store.collection<StoredPage>('customPages');
const ownPages = new Owned('page', customPages);
holdsPlaceholders(customPages, ({ customPageTitle }) => `the custom page "${customPageTitle}"`);

const pageForm = {
  page: field.record(ownPages).optional().sentAs('customPageId'),
  customPageTitle: field.text(200).or('').titled('Custom Page Title'),
  customPageHtml: field.html(2_000_000).or(''),
};

const listed = ({ id, ...page }: StoredPage): CustomPage => ({ customPageId: id, ...page });

export function addCustomPages(server: Server): void {
  const pages = customPages(server.store);

  // Without an id, each page is compared with its own id and so stays in the list. An id that
  // isn't the customer's gives an empty list, not an error.
  server.post('/customPage/getCustomPages', 'admin', { customPageId: field.text(40).optional() }, (call) =>
    ownPages
      .list(call)
      .filter(({ id }) => id === Number(call.sent.customPageId ?? id))
      .map(listed),
  );

  // The page is split from the form so that it isn't stored as a field. Only a new page gets a
  // customerId, so an update can't change its owner.
  savingTexts(server).post('/customPage/saveCustomPage', 'admin', pageForm, ({ sent: { page, ...form }, customer }) =>
    listed(page ? pages.update(page.id, form) : pages.insert({ ...form, customerId: customer.id })),
  );
}
