/*
 * Keeps one set of sign-in data per customer for the reservation system that guests are imported
 * from, and answers the console's questions about it and about past imports. Saving checks the
 * fields that the chosen source asks for, hashes the password or key, and then writes the record
 * that the reading endpoints find again through the customer's id. The log joins both collections:
 * its rows are the import runs, and the date of the last password comes from the credentials.
 */
import {
  credentialFields,
  type GuestImportLogEntry,
} from '../../../src/app/administration/guest-import/guest-import.model.ts';
import { hashPassword } from '../../platform/credentials.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, read } from '../../platform/fields.ts';
import { numbered } from '../../platform/lists.ts';
import type { Asker, OwnedRecord } from '../../platform/owned.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';

/** One import from a reservation system. */
type ImportRun = OwnedRecord & Omit<GuestImportLogEntry, 'passwordUpdated'>;

interface StoredCredentials extends OwnedRecord {
  sourceId: number;
  propertyId: string;
  fromEmail: string;
  /**
   * Empty if the source uses the username as its key, because then just the hash in secret is
   * kept.
   */
  username: string;
  /** A hash of the password. The local server never signs in to a real system, so it doesn't need the password itself. */
  secret: string | null;
  /**
   * ISO time of the last save that brought a password or key. Null until there has been one.
   */
  passwordUpdated: string | null;
}

export const importRuns = (store: Store) => store.collection<ImportRun>('importRuns');
export const importCredentials = (store: Store) => store.collection<StoredCredentials>('importCredentials');

/**
 * Takes the first record of the customer. Undefined before the first save, so callers must handle
 * that case.
 */
const findCredentials = ({ store, user }: Asker) => importCredentials(store).by('customerId', user.customerId)[0];

const sources = numbered('importSourceId', 'importSourceName', [
  'Reservation System',
  'E-mailed Arrivals Report',
  'Housing Portal',
  'Channel Manager',
  'XML Feed',
]);

const line = field.text(500).or('');
/**
 * The form accepts empty texts, because which fields are needed depends on the source.
 * saveCredentials makes that stricter check.
 */
const form = {
  sourceId: field.choice(sources, 'importSourceId', 'importSourceName').titled('Import Sources'),
  propertyId: line,
  fromEmail: line,
  username: line,
  password: field.exactText(2000).or('').sentAs('imprtpss'),
};

export function addSources(server: Server): void {
  server.get('/guestimport/getImportSources', 'admin', () => ({ result: sources }));
  server.get('/guestimport/getImportDetails', 'admin', (call) => {
    const saved = findCredentials(call);
    if (!saved) return { result: null };
    // The id is stored as a number but goes out as text. The username isn't part of this answer:
    // getImportUser gives it.
    return { result: { propertyId: saved.propertyId, fromEmail: saved.fromEmail, sourceId: String(saved.sourceId) } };
  });
  server.get('/guestimport/getImportUser', 'admin', (call) => {
    const value = findCredentials(call)?.username;
    return value ? [{ value }] : [];
  });
  unlimitedUsers(server).post('/guestimport/saveImportCreds', 'admin', form, saveCredentials);

  // Every console asks whether the last import has failed.
  server.get('/guestimport/getImportLog', 'everyone', { limit: field.wholeNumber().or(100) }, (call) => {
    // The date belongs to the credentials, not to a run, so all rows of one answer carry the same
    // date.
    const passwordUpdated = findCredentials(call)?.passwordUpdated ?? null;
    const runs = importRuns(call.store).by('customerId', call.customer.id);
    return runs
      .toReversed()
      .slice(0, call.sent.limit)
      .map((run) => ({ ...run, passwordUpdated }));
  });
}

/**
 * Works in two steps. Checking and hashing come first, because hashing is asynchronous. The
 * returned function then looks up the old record and writes the new one without an await in
 * between, so no other request can change the record between these two actions.
 */
async function saveCredentials(call: Call<typeof form>) {
  const { store, sent } = call;
  const asked = credentialFields(sent.sourceId);
  for (const name of ['propertyId', 'username', 'password'] as const)
    if (asked[name]) read(call, field.text(2000), sent[name], asked[name]);
  if (asked.fromEmail) read(call, field.email(), sent.fromEmail, asked.fromEmail);

  // For a source whose username is its key, the username is the secret: it is hashed here and left
  // out of the stored username below. Otherwise the password counts, and only if the source asks
  // for one.
  const typed = asked.usernameIsKey ? sent.username : asked.password && sent.password;
  const secret = typed ? await hashPassword(typed) : null;
  return () => {
    const before = findCredentials(call);
    const saved = {
      sourceId: sent.sourceId,
      propertyId: sent.propertyId,
      fromEmail: sent.fromEmail,
      username: asked.username && !asked.usernameIsKey ? sent.username : '',
      secret,
      passwordUpdated: secret ? new Date().toISOString() : (before?.passwordUpdated ?? null),
    };
    // An update leaves customerId out, so a record never changes its owner.
    if (before) importCredentials(store).update(before.id, saved);
    else importCredentials(store).insert({ ...saved, customerId: call.customer.id });
    return { status: 'saved' };
  };
}
