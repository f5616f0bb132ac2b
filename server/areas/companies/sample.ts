/*
 * Fills the store of customer 1 with sample companies of several types, among them a subsidiary
 * and an inactive company. Most variety comes from the position in the list: payment term, booking
 * code and labels are worked out from the index. The labels named here must be in the store before
 * this runs, because their ids are looked up by name.
 */
import type { SampleStart } from '../../platform/area.ts';
import type { Server } from '../../platform/server.ts';
import { dayAfter } from '../core/sample/sample-values.service.ts';
import { labels } from '../labels/labels.service.ts';
import { companies } from './companies.service.ts';

const unitedStates = 1;
const unitedKingdom = 4;
const france = 7;

interface Place {
  city: string;
  state?: string;
  postal: string;
  countryId: number;
}

/**
 * `satisfies` checks each place but keeps the exact keys, so a misspelt `places.…` is a compile
 * error.
 */
const places = {
  newYork: { city: 'New York', state: 'NY', postal: '10003', countryId: unitedStates },
  cambridge: { city: 'Cambridge', state: 'MA', postal: '02142', countryId: unitedStates },
  losAngeles: { city: 'Los Angeles', state: 'CA', postal: '90028', countryId: unitedStates },
  newark: { city: 'Newark', state: 'NJ', postal: '07114', countryId: unitedStates },
  hoboken: { city: 'Hoboken', state: 'NJ', postal: '07030', countryId: unitedStates },
  london: { city: 'London', postal: 'EC2M 3TY', countryId: unitedKingdom },
  paris: { city: 'Paris', postal: '75008', countryId: france },
} satisfies Record<string, Place>;

/**
 * A parent must stand above its subsidiaries, since its id is known only after it was inserted.
 * Moving or inserting a row also changes the index, and with it the derived values, of the rows
 * below.
 */
const samples: [name: string, type: number, street: string, place: Place, parent?: string][] = [
  ['Northwind Consulting', 1, '40 Wall Street', places.newYork],
  ['Northwind Consulting Europe', 1, '12 Bishopsgate', places.london, 'Northwind Consulting'],
  ['Meridian Pharma', 1, '8 Kendall Square', places.cambridge],
  ['Brightline Studios', 1, '77 Sunset Boulevard', places.losAngeles],
  ['Atlas Shipping', 1, '3 Pier Avenue', places.newark],
  ['Hudson University', 2, '1 University Place', places.newYork],
  ['School of Design and Craft', 2, '60 Fifth Avenue', places.newYork],
  ['Wander & Stay Travel', 3, '210 Broadway', places.newYork],
  ['Concorde Relocation', 3, '9 Rue de Berri', places.paris],
  ['Sparkle Laundry Service', 4, '14 Canal Street', places.newYork],
  ['Elevator Partners', 4, '300 Industrial Road', places.hoboken],
  ['Old Harbour Catering', 4, '2 Dock Street', places.newYork],
];

const rent = 1;

export function addSampleCompanies({ store }: Server, { today }: SampleStart): void {
  // The first label of that name is taken. If there is none, reading `id` throws and the sample is
  // not completed.
  const label = (name: string) => labels(store).by('tagName', name)[0]!.id;
  const ids = new Map<string, number>();
  samples.forEach(([companyname, companytypeId, streetAddress1, place, parent], index) => {
    // The payment terms go 1, 2, 3 and start again. Rows with an even index get a booking code
    // from the first four letters of the name and 100 plus the index: index 0 gives NORT100, index
    // 2 gives MERI102. Type 2 has a discount on rent. The date label lies 40 days ahead for the
    // first row and 31 days more for each further index, so 102 days at index 2. The last row is
    // the inactive one.
    const company = companies(store).insert({
      customerId: 1,
      companyname,
      companytypeId,
      parentCompanyId: parent ? ids.get(parent)! : null,
      paymenttermId: (index % 3) + 1,
      companyTaxRate: null,
      bookingCode: index % 2 ? null : companyname.slice(0, 4).toUpperCase() + (100 + index),
      discountAmount: companytypeId === 2 ? '10' : null,
      discountRateTypes: companytypeId === 2 ? [rent] : [],
      companyLeaseDocumentId: null,
      streetAddress1,
      ...place,
      zip: place.postal,
      active: index === samples.length - 1 ? 0 : 1,
      labels: [
        ...(index % 3 === 0 ? [{ tagId: label('Preferred Partner'), valuebool: 1 }] : []),
        ...(companytypeId < 4 ? [{ tagId: label('Contract Until'), valuedate: dayAfter(today, 40 + index * 31) }] : []),
      ],
    });
    // Later rows find their parent's id here by its name.
    ids.set(companyname, company.id);
  });
}
