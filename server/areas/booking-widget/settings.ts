/*
 * Lists and saves the widget's single settings, one row for each customer and property. The
 * definition of a setting selects the field that checks its value, so the form itself accepts the
 * value unread. Listing starts from the definitions and adds what is stored.
 */
import type { BookingWidgetOption } from '../../../src/app/booking-widget/booking-widget.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type Field, read } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { ownDocuments } from '../documents/documents.service.ts';
import { automaticMessage } from '../guest-messages/stored-messages.service.ts';
import { ownSchedules } from '../invoices/schedules/schedules.service.ts';
import { ownLabels } from '../labels/labels.service.ts';
import { settingDefinitions } from './definitions.ts';
import { widgetSettings } from './widget.service.ts';

/**
 * The keys are the option types of the definitions. A setting without a list of choices needs its
 * type here, or there is nothing to check its value with.
 */
const values: Record<string, Field<string | number | number[]>> = {
  text: field.text(),
  number: field.number(0, 1e6),
  document: field.idOf(ownDocuments),
  message: automaticMessage,
  frequency: field.idOf(ownSchedules),
  guestlabellist: field.list(field.idOf(ownLabels), 200),
};

const findSetting = ({ store, user }: Asker, name: string) =>
  widgetSettings(store)
    .by('customerId', user.customerId)
    .find(({ propertyname }) => propertyname === name);

export const listedSettings = (asker: Asker): BookingWidgetOption[] =>
  settingDefinitions.map((definition) => {
    // A setting without a row has the value null and an undefined id, which is left out of the
    // JSON reply.
    const { id, value = null } = findSetting(asker, definition.propertyname) ?? {};
    // Lists are stored as arrays but sent as text. Labels that the user can no longer find are
    // dropped: [4, 9, 12] without label 9 gives "4,12".
    return {
      ...definition,
      value: Array.isArray(value) ? value.filter((tagId) => ownLabels.find(asker, tagId)).join(',') : value,
      lnkbookingwidgetconfigcustomerId: id,
    };
  });

export const settingForm = {
  propertyname: field.choice(settingDefinitions, 'propertyname', 'bookingwidgetconfigname'),
  value: field.unread(),
};

export function saveSetting(call: Call<typeof settingForm>): void {
  const { store, customer, sent } = call;
  const { propertyname } = sent;
  const { options, optionType, bookingwidgetconfigname } = settingDefinitions.find(
    (definition) => definition.propertyname === propertyname,
  )!;
  // Choices go first, because a setting that has them may have no type.
  const kind: Field<string | number | number[]> = options ? field.oneOf(options) : values[optionType!]!;
  // A missing value is allowed too. A wrong one is refused under the setting's own name, before
  // anything is stored.
  const value = read(call, kind.optional(), sent.value, bookingwidgetconfigname);
  const stored = findSetting(call, propertyname);
  if (stored) widgetSettings(store).update(stored.id, { value });
  else widgetSettings(store).insert({ customerId: customer.id, propertyname, value });
}
