import { DocumentInstanceStatus } from '../../../../src/app/documents/document-instance.model.ts';
import { field } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { OpenCall } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { documentInstances, documentPeople, type Person, type StoredInstance } from '../instances.service.ts';

export const linkPart = field.text(100).or('');

/** The error for all links that don't work. It doesn't reveal which part of the link was right. */
export const deadLink = () => new Refusal(404, 'This link is not valid, or the document has been withdrawn.');

/** This server gives guests no credentials, so one that is sent can't be valid. The link alone lets them in. */
export function refuseCredential({ http }: OpenCall): void {
  if (http.headers.authorization) throw new Refusal(401, 'Your sign-in as a guest is not valid here.');
}

export const isOut = (instance: StoredInstance | undefined): instance is StoredInstance =>
  instance !== undefined &&
  instance.documentInstanceStatusId !== DocumentInstanceStatus.saved &&
  instance.documentInstanceStatusId !== DocumentInstanceStatus.void;

/** Finds the person to whom a personal link belongs, and the document. */
export function linked(store: Store, uuid: string, fits: (person: Person, instance: StoredInstance) => boolean) {
  const [person] = documentPeople(store).by('uuid', uuid);
  const instance = documentInstances(store).get(person?.instanceId ?? 0);
  if (!person || !isOut(instance) || !fits(person, instance)) throw deadLink();
  return { person, instance };
}
