/*
 * Lists and saves the mapping, which is stored as rows with a property name, several of them for
 * an option that holds a list. The type of an option decides which columns its rows use: readRow()
 * turns a sent entry into a row, and shown() turns rows back into what the form expects. A new
 * type therefore needs a case in both. Saving replaces the customer's rows completely.
 */
import type { BookingWidgetOption } from '../../../src/app/booking-widget/booking-widget.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, read, type Sent } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import { uploadedFile } from '../files/uploads.service.ts';
import { ownSchedules } from '../invoices/schedules/schedules.service.ts';
import { ownLabels } from '../labels/labels.service.ts';
import { storedLabelFilter } from '../labels/stored-filter.service.ts';
import { mappingDefinitions, paymentPlans } from './definitions.ts';
import { type MappingRow, mappingRows } from './widget.service.ts';

export function listedMapping(asker: Asker): BookingWidgetOption[] {
  const stored = mappingRows(asker.store).by('customerId', asker.user.customerId);
  // Each payment plan needs a schedule. If there are none, the plans are left out, because the form couldn't be saved.
  const hasSchedules = ownSchedules.list(asker).length > 0;
  return mappingDefinitions
    .filter(({ optionType }) => hasSchedules || optionType !== 'frequency')
    .map((definition) => {
      // An option without rows is still listed, with an empty value. The rows keep their stored
      // order, which matters for lists of labels.
      const rows = stored.filter(({ propertyname }) => propertyname === definition.propertyname);
      return { ...definition, ...shown(definition, rows) };
    });
}

function shown({ optionType }: BookingWidgetOption, rows: MappingRow[]): Partial<BookingWidgetOption> {
  // Plans are matched by name, so each of them is shown even if only one has a row. The other gets
  // null.
  const scheduleOf = (plan: string) => rows.find(({ name }) => name === plan)?.scheduleId ?? null;
  switch (optionType) {
    case 'labellist':
      return { values: rows.map(({ tagId }) => tagId!) };
    case 'iconlist':
      return { values: rows.map(({ tagId, description, icon }) => ({ value: tagId, description, icon })) };
    case 'frequency':
      return { values: paymentPlans.map((name) => ({ name, invoiceitemscheduleId: scheduleOf(name) })) };
    case 'labelfilter':
      // The filter has a single row. Without it the form gets an empty list, not null.
      return { value: { labels: rows[0]?.filter ?? [] } };
    default:
      return { value: rows[0]?.tagId ?? null };
  }
}

/**
 * What these three may contain depends on the property name, so they pass through unread here and
 * readRow() checks them.
 */
const element = field.group({
  propertyname: field.choice(mappingDefinitions, 'propertyname', 'bookingwidgetconfigname'),
  value: field.unread().like(null),
  description: field.unread(),
  icon: field.unread(),
});

export const mappingForm = { mapping: field.list(element.optional(), 1000) };

/** Saves the mapping. The request contains all of it, so the former rows are removed. */
export function saveMapping(call: Call<typeof mappingForm>): void {
  const { store, customer, sent } = call;
  // Removing comes first, so a refused entry further down must undo the whole request. The former
  // mapping then remains.
  for (const { id } of mappingRows(store).by('customerId', customer.id)) mappingRows(store).remove(id);
  for (const mapping of sent.mapping) {
    // An empty entry, or one without a value, stores nothing. As the old rows are gone, this is
    // how an option is cleared.
    if (!mapping?.value) continue;
    mappingRows(store).insert({
      ...readRow(call, mapping),
      customerId: customer.id,
      propertyname: mapping.propertyname,
    });
  }
}

function readRow(asker: Asker, sent: Sent<typeof element>): Partial<MappingRow> {
  const definition = mappingDefinitions.find(({ propertyname }) => propertyname === sent.propertyname)!;
  const name = definition.bookingwidgetconfigname;
  // The label must be one that the user has access to, and it must belong to the option's module.
  // A label for stays is thus refused for the room details.
  const label = field
    .idOf(ownLabels)
    .must('a label of its kind', (id) => ownLabels.get(asker, id).moduleId.includes(definition.moduleId!));
  // This only describes the check. It runs in the cases that read it, so payment plans, which have
  // no module, never reach it.
  const tagId = label.sentAs('value').titled(name);
  switch (definition.optionType) {
    case 'iconlist':
      // Label, description and icon are side by side in the entry, so the entry itself is read.
      return read(asker, { tagId, description: field.text(200), icon: uploadedFile }, sent);
    case 'frequency': {
      const scheduleId = field.idOf(ownSchedules).sentAs('invoiceitemscheduleId');
      // Here the plan's name and schedule are both inside the value, so that is read instead.
      return read(asker, { name: field.oneOf(paymentPlans), scheduleId }, sent.value, name);
    }
    case 'labelfilter': {
      // The filter arrives as JSON text. It is read twice: first as text with a limited length,
      // then as an object whose labels are checked.
      const filter = parsed(read(asker, field.exactText(2_000_000), sent.value, name));
      return { filter: read(asker, { labels: storedLabelFilter }, filter, name).labels };
    }
    default:
      // A list of labels is sent as one entry for each label, so a single label and a list are
      // read alike.
      return read(asker, { tagId }, sent);
  }
}

/**
 * Turns a syntax error into a refusal with status 400. The result is still unknown data, which the
 * caller has to check.
 */
function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new Refusal(400, "The filter can't be read");
  }
}
