import type { Server } from '../../platform/server.ts';
import { companies } from './companies.service.ts';

const samples: [name: string, type: number, street: string, city: string, parent?: string][] = [
  ['Northwind Consulting', 1, '40 Wall Street', 'New York'],
  ['Northwind Consulting Europe', 1, '12 Bishopsgate', 'London', 'Northwind Consulting'],
  ['Meridian Pharma', 1, '8 Kendall Square', 'Cambridge'],
  ['Brightline Studios', 1, '77 Sunset Boulevard', 'Los Angeles'],
  ['Atlas Shipping', 1, '3 Pier Avenue', 'Newark'],
  ['Hudson University', 2, '1 University Place', 'New York'],
  ['School of Design and Craft', 2, '60 Fifth Avenue', 'New York'],
  ['Wander & Stay Travel', 3, '210 Broadway', 'New York'],
  ['Concorde Relocation', 3, '9 Rue de Berri', 'Paris'],
  ['Sparkle Laundry Service', 4, '14 Canal Street', 'New York'],
  ['Elevator Partners', 4, '300 Industrial Road', 'Hoboken'],
  ['Old Harbour Catering', 4, '2 Dock Street', 'New York'],
];

export function addSampleCompanies({ store }: Server): void {
  const ids = new Map<string, number>();
  samples.forEach(([companyname, companytypeId, streetAddress1, city, parent], index) => {
    const company = companies(store).insert({
      customerId: 1,
      companyname,
      companytypeId,
      parentCompanyId: parent ? ids.get(parent)! : null,
      paymenttermId: (index % 3) + 1,
      companyTaxRate: null,
      bookingCode: index % 2 ? null : companyname.slice(0, 4).toUpperCase() + (100 + index),
      discountAmount: companytypeId === 2 ? '10' : null,
      discountRateTypes: [],
      companyLeaseDocumentId: null,
      streetAddress1,
      city,
      countryId: 1,
      active: index === samples.length - 1 ? 0 : 1,
      labels: [],
    });
    ids.set(companyname, company.id);
  });
}
