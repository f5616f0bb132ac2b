import type { Server } from '../../platform/server.ts';
import { documents } from './documents.service.ts';

const templates: [name: string, active: 0 | 1, terms: string][] = [
  [
    'Corporate Lease Agreement',
    1,
    'The rent is billed monthly to [payee.name]. Either side may end the lease with thirty days of notice.',
  ],
  ['Student Housing Agreement', 1, 'The room is let for the term of study. Quiet hours are from 10 pm to 7 am.'],
  [
    'Short Stay Terms',
    1,
    'The room is to be left by [guest.checkouttime] on the day of departure. Smoking is not allowed.',
  ],
  ['Parking Agreement', 1, 'One space in the garage is let with the room. Vehicles are parked at their owner’s risk.'],
  ['Lease Agreement 2019', 0, 'The rent is due on the first day of each month.'],
];

export function addSampleDocuments({ store }: Server): void {
  for (const [documentName, active, terms] of templates) {
    const documentHTML = `<h1>${documentName}</h1>
<p>Between <strong>[customer.name]</strong> and <strong>[guest.name]</strong>, on [customer.today].</p>
<p>Room [room.number], [building.name], from [guest.arrival] to [guest.departure].</p>
<p>${terms}</p>`;
    documents(store).insert({ customerId: 1, documentName, active, documentHTML });
  }
}
