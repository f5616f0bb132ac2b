/*
 * Builds the form of a label and converts between it and the stored label. On the way in,
 * formValues lifts the address fields to the top level; on the way out, sentDefinition puts them
 * back into an object of their own. Two validators here read sibling controls, so whoever changes
 * those siblings must have the fields checked again.
 */
import { FormGroup, type ValidatorFn } from '@angular/forms';

import { addressControls } from '../../companies/address-controls';
import { checkAddress, labelRefusals } from '../../labels/label-rules.model';
import { type AddressRecord, chosenColor, fitsModules, type Flag, type Label } from '../../labels/label.model';
import { optional, required } from '../../shared/forms/controls';
import { changes } from '../../shared/forms/sent-values';
import { splitAddress } from '../address-values';
import { namingControls } from '../naming';

const flag = () => optional<Flag>();
const id = () => optional<number>();

/**
 * A control has no parent yet while it is being created, so the check passes until it belongs to
 * the form.
 */
const identified: ValidatorFn = ({ parent }) =>
  !parent || checkAddress(parent.getRawValue() as AddressRecord) ? null : { address: labelRefusals.address };

/**
 * An empty type passes here and is left to the required check. Missing modules count as an empty
 * list.
 */
const fitting: ValidatorFn = ({ parent, value }) =>
  !value || fitsModules(value as number, (parent?.get('moduleId')?.value as number[] | null) ?? [])
    ? null
    : { post: labelRefusals.postType };

export const labelForm = (others: () => readonly Label[], stored: () => Label | undefined) =>
  new FormGroup({
    ...namingControls(others, stored),
    moduleId: required<number[]>(),
    tagValueTypeId: required<number>(fitting),
    contactTypeId: id(),
    companyTypeId: id(),
    active: flag(),
    readonly: flag(),
    importantField: flag(),
    showInGuestRow: flag(),
    color: optional(),
    tagGroupId: id(),
    labelViewIds: optional<number[]>(),
    isguestinstance: flag(),
    guestinstancetypeId: id(),
    systemTag: flag(),
    refsystemfieldId: id(),
    buildingstructure: flag(),
    addressIdent: optional(identified),
    ...addressControls(),
    isFunctionalLabel: flag(),
    functionallabeltypeId: id(),
    rateTypeId: id(),
    rateSubTypeId: id(),
    expense: flag(),
    priceTypeId: id(),
    priceTypeLabelId: id(),
    companyId: id(),
    startDateArrival: flag(),
    startDateLabelId: id(),
    endDateDeparture: flag(),
    endDateLabelId: id(),
  });

export type LabelForm = ReturnType<typeof labelForm>;
export type LabelFormValues = ReturnType<LabelForm['getRawValue']>;

/**
 * The label is spread after its address, so its own value wins if both have a field of the same
 * name.
 */
export const formValues = (label: Label) => ({ ...label.address, ...label, color: chosenColor(label.color) });

/**
 * Converts the form for a request. It contains the label's definition without its values and its additional-info labels, which
 * are saved separately.
 */
export function sentDefinition(values: LabelFormValues, stored: Label | undefined): Partial<Label> {
  const { own, address } = splitAddress(values, stored?.address);
  // Checkboxes give booleans but flags are sent as numbers, so a changed value of true becomes 1
  // and false becomes 0.
  const entered = Object.entries(changes(own, stored ?? {})).map(([name, value]) => [
    name,
    typeof value === 'boolean' ? Number(value) : value,
  ]);
  // The order matters: stored values come first, changed ones replace them, and the fixed entries
  // at the end win over both. Without a stored label, the request starts with isNew.
  return {
    ...(stored ?? { isNew: true }),
    ...(Object.fromEntries(entered) as Partial<Label>),
    address,
    color: chosenColor(values.color),
    updateGuestDisplay: 1,
    values: null,
    additionalInfo: null,
  };
}
