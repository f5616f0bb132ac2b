/*
 * Keeps the templates that say which part of an imported e-mail fills which field. The admin page
 * first asks for the domains and the fields it can map, which are the standard ones plus the
 * customer's own labels. A saved template passes the form, then `faultOf` checks its rows against
 * the same list of fields, and after that it is stored. Standard fields and labels share one range
 * of ids, so a mapping needs just one number.
 */
import {
  type ImportEmailMappableField,
  type ImportEmailParsingField,
  type ImportEmailTemplate,
  isListField,
  patternOf,
  specialHandlers,
} from '../../../src/app/administration/import-email/import-email.model.ts';
import { LabelValueType as type, ModuleId } from '../../../src/app/labels/label.model.ts';
import { foreignKey } from '../../platform/dependents.ts';
import { field } from '../../platform/fields.ts';
import { type Asker, Owned, type OwnedRecord } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { listValues, writableLabels } from '../labels/labels.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';

/** The domains from which the service accepts e-mails. */
const domains = ['bookings.example', 'campus-housing.example', 'relocation.example', 'travel-desk.example'];

/** The ids are positions in this list, so add new fields only at its end. */
const standardFields: ImportEmailMappableField[] = [
  ...['first name', 'last name', 'email', 'mobile phone', 'arrival', 'departure', 'confirmation number'],
  ...['address', 'city', 'state', 'zip code', 'company', 'room type', 'rate code'],
].map((fieldname, index) => ({ interfacefieldId: index + 1, fieldname, tagValueTypeId: type.text }));

/** The ids of the customer's labels begin after those of the standard fields. */
const fieldIdOf = (tagId: number) => 1000 + tagId;

type StoredTemplate = OwnedRecord & Omit<ImportEmailTemplate, 'templateId'>;

export const emailTemplates = (store: Store) => store.collection<StoredTemplate>('importEmailTemplates');
const ownTemplates = new Owned('import template', emailTemplates);
// Makes a template count as a user of the labels it fills, with the text to show when a change to
// such a label is refused.
foreignKey(
  'label value',
  emailTemplates,
  {
    // `mappedField` is stored as text, so `+` makes it a number first. The label 7 has the field
    // id 1007 and is found by a row with "1007".
    holders: (all, tagId) =>
      all.filter(({ fields }) => fields.some((field) => +field.mappedField === fieldIdOf(tagId))),
    repoint: () => ({}),
  },
  { refuse: 'A template for imported e-mails fills this label' },
);

/**
 * Built anew for each call, because labels belong to a customer and can change. The standard
 * fields have the ids 1 to 14 and labels have ids above 1000, so the two don't collide.
 */
const mappableFields = ({ store, user }: Asker): ImportEmailMappableField[] => [
  ...standardFields,
  ...writableLabels(store, user.customerId, ModuleId.stay).map(({ id, tagName, tagValueTypeId }) => ({
    interfacefieldId: fieldIdOf(id),
    fieldname: tagName,
    tagId: id,
    tagValueTypeId,
    values: listValues(store)
      .by('tagId', id)
      .map((value) => ({ tagvalueId: value.id, valuename: value.valuename })),
  })),
];

/**
 * `before` is the template to overwrite, and without it a new one is created. `must` gets the
 * length itself, so an empty list counts as 0 and is refused. `mappedField` is checked as an id
 * but kept as text.
 */
const form = {
  before: field.record(ownTemplates).optional().sentAs('templateId'),
  templateName: field.text(200).titled('Template Name'),
  domains: field
    .list(field.oneOf(domains), 100)
    .must('at least one', ({ length }) => length)
    .titled('Domains'),
  fields: field
    .list(
      {
        parserName: field.text(200).titled('Parser Name'),
        parser: field.exactText(2000).titled('Parser Regex'),
        specialHandler: field
          .oneOf(specialHandlers.map(({ value }) => value))
          .or('')
          .titled('Special Handler'),
        mappedField: field.id().map(String).titled('Mapped Field'),
      },
      200,
    )
    .must('at least one', ({ length }) => length)
    .titled('Parsing Fields'),
};

export function addEmailTemplates(server: Server): void {
  server.post('/importEmailTemplates/getImportEmailMetaData', 'admin', (call) => ({
    domains,
    fields: mappableFields(call),
  }));
  server.post('/importEmailTemplates/getTemplates', 'admin', (call) =>
    ownTemplates.list(call).map(({ id, ...template }) => ({ ...template, templateId: id })),
  );
  unlimitedUsers(server).post('/importEmailTemplates/saveTemplate', 'admin', form, (call) => {
    const { before, ...template } = call.sent;
    const mappable = mappableFields(call);
    // All rows are checked before anything is written, so a template with one faulty row leaves
    // the stored one as it was. The first fault ends the check.
    for (const row of template.fields) {
      const fault = faultOf(row, mappable);
      if (fault) throw new Refusal(400, `"${row.parserName}" ${fault}`);
    }
    const stored = emailTemplates(call.store);
    // The owner is set only on insert. An update keeps the owner, and `before` was already looked
    // up among the customer's own templates.
    const { id } = before
      ? stored.update(before.id, template)
      : stored.insert({ ...template, customerId: call.customer.id });
    return { templateId: id };
  });
}

/**
 * Returns an empty text if the row is fine, or else the end of a sentence that begins with the
 * parser's name. For a list field, `parser` holds the id of a list value and no pattern: "42" fits
 * if the label has a value with the id 42. The `!` relies on `mappableFields`, which adds values
 * to each label, while the standard fields are plain text.
 */
function faultOf({ mappedField, parser }: ImportEmailParsingField, mappable: ImportEmailMappableField[]): string {
  const target = mappable.find(({ interfacefieldId }) => interfacefieldId === Number(mappedField));
  if (!target) return "is mapped to a field that can't be filled";
  if (!isListField(target)) return patternOf(parser) ? '' : 'has no valid regular expression';
  return target.values!.some(({ tagvalueId }) => String(tagvalueId) === parser) ? '' : 'needs a list value';
}
