import { FormGroup, Validators } from '@angular/forms';

import { optional, preset, required } from '../shared/forms/controls';
import { addressControls } from './address-controls';
import type { CompanyRecord } from './company.model';

/** The form controls for all fields of a company. */
export const companyForm = () =>
  new FormGroup({
    companyname: required(),
    companytypeId: optional<number>(),
    parentCompanyId: optional<number>(),
    paymenttermId: optional<number>(),
    companyTaxRate: optional(),
    bookingCode: optional(),
    // A text, not a number, because it is sent exactly as typed.
    discountAmount: optional(Validators.pattern(/^(100|\d{1,2}(\.\d+)?)$/)),
    discountRateTypes: preset<number[]>([]),
    companyLeaseDocumentId: optional<number>(),
    ...addressControls(),
    active: preset<CompanyRecord['active']>(1),
  });

export type CompanyForm = ReturnType<typeof companyForm>;
