/*
 * Stores sample data for customer 1: a login for an outside system, three runs and two e-mail
 * templates. The times are worked out from `today`, so the runs look recent whenever the sample is
 * made.
 */
import type { SampleStart } from '../../platform/area.ts';
import type { Server } from '../../platform/server.ts';
import { emailTemplates } from './email-templates.ts';
import { importCredentials, importRuns } from './sources.ts';

export function addSampleImports({ store }: Server, { today, password }: SampleStart): void {
  const hours = (count: number) => new Date(today.getTime() + count * 3_600_000).toISOString();
  importCredentials(store).insert({
    customerId: 1,
    sourceId: 1,
    propertyId: '40217',
    fromEmail: '',
    username: 'harbour-import',
    secret: password,
    passwordUpdated: hours(-24 * 60),
  });

  // Hours from `today`, then guests received, inserts and cancellations. The first run, at -70,
  // started 2 days and 22 hours before `today`.
  const runs = [
    [-70, 42, 9, 1],
    [-46, 38, 6, 0],
    [-22, 47, 11, 2],
  ] as const;
  for (const [at, guestsReceived, numberOfInserts, numberOfCancellations] of runs)
    importRuns(store).insert({
      customerId: 1,
      guestsReceived,
      numberOfInserts,
      numberOfCancellations,
      startdate: hours(at),
      successfullLogin: 1,
    });

  const row = (parserName: string, parser: string, mappedField: number) => ({
    parserName,
    parser,
    specialHandler: '' as const,
    mappedField: String(mappedField),
  });
  // `String.raw` keeps the backslash. In a plain template string, `\w` would become `w`, and the
  // pattern would look for that letter.
  const reference = row('Reference', String.raw`Reference: (\w+)`, 7);
  emailTemplates(store).insert({
    customerId: 1,
    templateName: 'Relocation requests',
    domains: ['relocation.example', 'travel-desk.example'],
    fields: [
      row('First name', String.raw`Traveller: (\S+)`, 1),
      row('Last name', String.raw`Traveller: \S+ (.+)`, 2),
      row('Move-in', String.raw`Move-in: ([\d/]+)`, 5),
      row('Move-out', String.raw`Move-out: ([\d/]+)`, 6),
      reference,
    ],
  });
  // The spread copies `reference`, so the handler set here doesn't reach the template above, which
  // uses the same row.
  emailTemplates(store).insert({
    customerId: 1,
    templateName: 'Cancelled bookings',
    domains: ['bookings.example'],
    fields: [{ ...reference, specialHandler: 'followupcancelled' }],
  });
}
