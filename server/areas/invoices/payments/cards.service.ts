import { field } from '../../../platform/fields.ts';

// The local server isn't connected to a payment gateway. The last four digits of a card decide what happens.

/** Cards that can be stored, but are declined when they are charged. */
export const cardDeclines: Record<string, string | undefined> = {
  '0010': 'Your card was declined.',
  '0051': 'Your card has insufficient funds.',
};

/** A card that can't be stored. */
export const refusedCard = '0002';

/** Whether a card has expired. `expiry` is "MM/YY". */
export function hasExpired(expiry: string | null | undefined): boolean {
  const [month, year] = (expiry ?? '').split('/').map(Number);
  return Boolean(month && year) && Date.UTC(2000 + year!, month!) <= Date.now();
}

const source = /^src_local_(Visa|Mastercard|Amex|Discover)_(\d{4})_(0[1-9]|1[0-2])(\d\d)$/;

/** The request field for a card token. The gateway's script creates it in the browser: the server gets no card number. */
export const cardToken = field
  .text(200)
  .must('a card source of the gateway', (token) => source.test(token))
  .map((token) => {
    const [, cctype, ccdigits, month, year] = source.exec(token)!;
    return { cctype: cctype!, ccdigits: ccdigits!, ccexp: `${month}/${year}` };
  })
  .like('src_local_Visa_1111_1299');
