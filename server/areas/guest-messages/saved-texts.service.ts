import type { RequestCall, Server } from '../../platform/server.ts';
import { demandUnlimitedUser } from '../record-views/record-view.service.ts';
import { unknownTokens } from './render.service.ts';

/**
 * Like `unlimitedUsers`, for endpoints that save texts with placeholders. The text is saved in any case, and the answer names
 * placeholders that don't exist. `own` lists those that the caller replaces without `render`.
 */
export const savingTexts = (server: Server, own: string[] = []) =>
  server.checking((call) => {
    demandUnlimitedUser(call);
    const { sent, customer, remarks } = call;
    const unknown = unknownTokens(server, textsIn(sent), { customer }).filter((token) => !own.includes(token));
    const [what, them] = unknown.length > 1 ? ['are no placeholders', 'them'] : ['is no placeholder', 'it'];
    if (unknown.length)
      remarks.push(`${unknown.join(', ')} ${what}, so the reader will see ${them} unchanged. The text was saved.`);
  });

/** Stored records, which are frozen, aren't what the user has written. */
function textsIn(sent: RequestCall['sent']): string {
  const texts: string[] = [];
  JSON.stringify(sent, (_name, value: unknown) => {
    if (typeof value === 'string') texts.push(value);
    return typeof value === 'object' && Object.isFrozen(value) ? undefined : value;
  });
  return texts.join('\n');
}
