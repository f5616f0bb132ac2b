import { FormControl, FormGroup, Validators } from '@angular/forms';

import { addressControls } from './address-controls';
import type { CompanyRecord } from './company.model';

const text = () => new FormControl<string | null>(null);
const choice = () => new FormControl<number | null>(null);

/** Everything that is typed and chosen about a company. */
export const companyForm = () =>
  new FormGroup({
    companyname: new FormControl('', {
      nonNullable: true,
      validators: [Validators.required, Validators.pattern(/\S/)],
    }),
    companytypeId: choice(),
    parentCompanyId: choice(),
    paymenttermId: choice(),
    companyTaxRate: text(),
    bookingCode: text(),
    discountAmount: text(),
    discountRateTypes: new FormControl<number[]>([], { nonNullable: true }),
    companyLeaseDocumentId: choice(),
    ...addressControls(),
    active: new FormControl<CompanyRecord['active']>(1, { nonNullable: true }),
  });

export type CompanyForm = ReturnType<typeof companyForm>;
