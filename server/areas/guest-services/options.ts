/*
 * Keeps the options of services in two kinds of record. An option has a name and a description and
 * belongs to the customer's list, while a link offers it with one service and holds the price, the
 * limit and the availability there. The endpoints either add to the list, add a link with an
 * existing or a new option, or change and remove links. One option can therefore have a different
 * price with each service.
 */
import { newOptionId, type ServiceOption } from '../../../src/app/guest-services/service.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, read } from '../../platform/fields.ts';
import { compareNames } from '../../platform/lists.ts';
import { Owned } from '../../platform/owned.ts';
import type { Server } from '../../platform/server.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { price } from './item-form.ts';
import { optionsOf, sentItem as item, serviceItemOptions, serviceOptions } from './services.service.ts';

const ownOptions = new Owned('option', serviceOptions);
/**
 * Finds a link and not an option, although its error messages call it an option as well.
 */
const link = field.record(new Owned('option', serviceItemOptions)).sentAs('serviceItemOptionId');
const optionForm = { name: field.text(200), description: field.text(1000).or('') };

/**
 * Also used for the options that are sent with a new service. The price has to be sent, while the
 * limit and the availability have defaults, 0 and 1.
 */
export const optionLink = {
  refServiceItemOptionId: field.idOf(ownOptions),
  value: price.titled('Price'),
  selectLimit: field.wholeNumber(0, 1000).or(0),
  isOptionAvailable: field.flag().or(1),
};

/**
 * The keys after the spread replace those of optionLink, which makes the option itself optional
 * here. Name and description stay unread at first, because they matter only if a new option has to
 * be created.
 */
const addedLink = {
  ...optionLink,
  item: item.sentAs('serviceItemId'),
  refServiceItemOptionId: optionLink.refServiceItemOptionId.optional(),
  name: field.unread(),
  description: field.unread(),
};

/** The endpoints for the list of options and for the options of each service. */
export function addOptions(server: Server): void {
  const unlimited = unlimitedUsers(server);
  const links = serviceItemOptions(server.store);

  server.get('/services/getOptionsByCustomer', 'admin', (call) =>
    ownOptions
      .list(call)
      .map(({ id, name }): ServiceOption => ({ option: id, title: name }))
      .sort((a, b) => compareNames(a.title, b.title)),
  );
  server.get('/services/fetchAllServiceItemSubOptions', 'admin', { item }, ({ store, sent }) =>
    optionsOf(store, sent.item),
  );

  unlimited.post('/services/addServiceItemOptions', 'admin', optionForm, (call) => ({
    message: 'Option created',
    insertId: addOption(call, call.sent),
  }));

  unlimited.post('/services/addOneServiceItemOptions', 'admin', addedLink, (call) => {
    const { item, name, description, ...form } = call.sent;
    // With an existing option, name and description are not checked at all. Without one they have
    // to fit optionForm, and the new option is stored before the link that needs its id.
    const refServiceItemOptionId =
      form.refServiceItemOptionId ?? addOption(call, read(call, optionForm, { name, description }));
    const { id } = links.insert({
      ...form,
      refServiceItemOptionId,
      serviceItemId: item.id,
      customerId: item.customerId,
    });
    // The two ids differ: insertId is that of the option, and serviceItemOptionId is that of the
    // link, which later changes and removal ask for.
    return { message: 'Option added', insertId: refServiceItemOptionId, serviceItemOptionId: id };
  });

  unlimited.post('/services/updateServiceItemOptions', 'admin', { link, ...optionLink }, ({ sent }) => {
    const { link, ...form } = sent;
    links.update(link.id, form);
    return { message: 'Option updated' };
  });

  unlimited.post('/services/removeServiceItemOptions', 'admin', { link }, ({ sent }) => {
    // The option stays in the customer's list and with other services.
    links.remove(sent.link.id);
    return { message: 'Option removed' };
  });
}

/**
 * Gives the id of the new option, which is never newOptionId, as the console uses that id for
 * options that are not stored yet. If the store gives it out, the record is removed and inserted
 * again. This ends only because the store doesn't give a removed id out a second time.
 */
function addOption(call: Call, option: { name: string; description: string }): number {
  const { id } = serviceOptions(call.store).insert({ ...option, customerId: call.customer.id });
  if (id !== newOptionId) return id;
  serviceOptions(call.store).remove(id);
  return addOption(call, option);
}
