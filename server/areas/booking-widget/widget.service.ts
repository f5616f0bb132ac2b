import { randomUUID } from 'node:crypto';

import type { LabelFilterRow } from '../../../src/app/label-filter/label-filter.model.ts';
import { foreignKey, inField } from '../../platform/dependents.ts';
import type { OwnedRecord } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { sendsMessages } from '../guest-messages/stored-messages.service.ts';
import { holdsLabelFilter } from '../labels/value-holders.service.ts';

interface WidgetSetting extends OwnedRecord {
  propertyname: string;
  value: string | number | number[] | null;
}

/** One row of the widget's mapping: a label, an icon, a payment plan or a filter. */
export interface MappingRow extends OwnedRecord {
  propertyname: string;
  tagId?: number;
  description?: string;
  icon?: string;
  name?: string;
  scheduleId?: number;
  filter?: LabelFilterRow[];
}

interface RateMapping extends OwnedRecord {
  ratetypeId: number;
  description: string | null;
  invoiceitemtemplateId: number | null;
}

export const widgetSettings = (store: Store) => store.collection<WidgetSetting>('widgetSettings');
sendsMessages(widgetSettings, ({ propertyname, value }) => [propertyname === 'confirmationMessage' && value]);
export const widgetKeys = (store: Store) => store.collection<OwnedRecord & { customerKey: string }>('widgetKeys');
/** The customer's widget key. It is created when it is first needed. */
export const widgetKeyOf = (store: Store, customerId: number) =>
  widgetKeys(store).by('customerId', customerId)[0] ??
  widgetKeys(store).insert({ customerId, customerKey: randomUUID() });
export const rateMappings = (store: Store) => store.collection<RateMapping>('widgetRateMappings');

export const mappingRows = (store: Store) => store.collection<MappingRow>('widgetMappings');
foreignKey('label value', mappingRows, inField('tagId'), 'remove');
// Without this label, the filter could offer rooms to the public that must not be offered. So the label can't be deleted.
holdsLabelFilter(mappingRows, 'filter', { refuse: 'The booking widget filters by this label' });
