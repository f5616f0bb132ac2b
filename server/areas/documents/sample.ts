/*
 * Adds the sample templates for customer 1 and then gives companies their lease document. Each row
 * of the list becomes one HTML text with a common beginning; the placeholders in brackets stay in
 * it and are filled in when a document is made from the template. The templates must be inserted
 * first, because the second loop finds them by name to get their ids.
 */
import type { SigningOptions } from '../../../src/app/documents/document.model.ts';
import type { SampleStart } from '../../platform/area.ts';
import type { Server } from '../../platform/server.ts';
import { companies } from '../companies/companies.service.ts';
import { documents } from './documents.service.ts';

/**
 * Other sample data looks up the corporate lease, the parking agreement and the short stay terms
 * by these exact names, so a renamed row must be changed there and in the leases below too.
 */
const templates: [name: string, active: 0 | 1, paragraphs: string[], options?: SigningOptions][] = [
  [
    'Corporate Lease Agreement',
    1,
    [
      'The rent is billed monthly to [payee.name]. Either side may end the lease with thirty days of notice.',
      'Position in the company: [input|text|position|Position|required]',
      'Card for the deposit: [input|creditcard|card|Card number|optional|redacted]',
      'Picture of an identity card: [input|file|identity|Identity card|optional|redacted]',
      '[input|checkbox|rules|I have read the house rules|required]',
    ],
    { multipleSigners: 1, counterSign: 1, counterSignManually: 1, encryptDocument: 1, includeUnencrypted: 1 },
  ],
  [
    'Student Housing Agreement',
    1,
    [
      'The room is let for the term of study. Quiet hours are from 10 pm to 7 am.',
      'In an emergency, please call: [input|text|emergency|Name and phone|required]',
    ],
    { multipleSigners: 1 },
  ],
  [
    'Short Stay Terms',
    1,
    ['The room is to be left by [guest.checkouttime] on the day of departure. Smoking is not allowed.'],
  ],
  [
    'Parking Agreement',
    1,
    [
      'One space in the garage is let with the room. Vehicles are parked at their owner’s risk.',
      'License plate: [input|text|plate|License plate|required]',
      'Anything we should know: [input|textarea|remarks|Remarks|optional]',
    ],
  ],
  ['Lease Agreement 2019', 0, ['The rent is due on the first day of each month.']],
];

/** The lease agreement of a company, by the type of the company. */
const leases = [
  [1, 'Corporate Lease Agreement'],
  [2, 'Student Housing Agreement'],
] as const;

export function addSampleDocuments({ store }: Server, { today }: SampleStart): void {
  for (const [index, [documentName, active, paragraphs, options]] of templates.entries()) {
    const documentHTML = `<h1>${documentName}</h1>
<p>Between <strong>[customer.name]</strong> and <strong>[guest.name]</strong>, on [customer.today].</p>
<p>Room [room.number], [building.name], from [guest.arrival] to [guest.departure].</p>
${paragraphs.map((text) => `<p>${text}</p>`).join('\n')}`;
    // Options come after the three requirements and could therefore override them. The age grows
    // with the cube of the index: 6 days for the first row, 15.02 for the second and 78.16 for the
    // third, each less 15 hours. The modifying user alternates between 1 and 2.
    documents(store).insert({
      customerId: 1,
      documentName,
      active,
      documentHTML,
      requireSignature: 1,
      requirePrintedName: 1,
      requireDate: 1,
      ...options,
      modifiedDated: new Date(today.getTime() - (6 + index ** 3 * 9.02) * 86_400_000 + 15 * 3_600_000).toISOString(),
      modifiedByUserId: 1 + (index % 2),
    });
  }
  for (const [companytypeId, documentName] of leases) {
    const [lease] = documents(store).by('documentName', documentName);
    // The matches are copied into an array first, because the loop updates the same records that
    // it goes through.
    for (const { id } of [...companies(store).by('companytypeId', companytypeId)])
      companies(store).update(id, { companyLeaseDocumentId: lease!.id });
  }
}
