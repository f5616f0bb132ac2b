import { may, type Access } from '../../src/app/core/rights.model.ts';
import type { User } from './accounts.ts';
import type { Caller } from './credentials.ts';
import { asField, type Field, type Fields, type Sent } from './fields.ts';
import { Refusal } from './refusal.ts';
import type { Store } from './store.ts';

/**
 * A request or an event of a signed-in user. User and customer come from the credential alone;
 * `sent` holds the fields that the endpoint names, read: `Call<typeof form>`.
 */
export interface Call<F = unknown> extends Caller {
  store: Store;
  sent: Sent<F>;
}

/** Anything but a promise. */
type Answer = void | null | string | number | boolean | (object & { then?: never });

/**
 * A handler runs as one transaction: when it throws, nothing was written and no event leaves.
 * To refuse and yet keep what was written (a wrong try that counts), it returns the `Refusal`.
 *
 * A transaction can't wait. So an `async` handler does its slow work first, writes nothing, and gives back the step
 * that writes and answers. Others ran meanwhile: that step gets again the records that it changes.
 *
 *     async ({ sent, store }) => {
 *       const password = await hashPassword(sent.password);
 *       return () => void users(store).update(sent.user.id, { password });
 *     }
 */
export type Handler<C> = (call: C) => Answer | Promise<() => Answer>;

/** A table of fields; or one field, where the whole body is a list. */
export type Shape = Fields | Field<unknown>;

/** Adds an endpoint or an event: its address, who may call it, the fields that it reads (if any), what it does. */
export interface Register<Extra> {
  (address: string, access: Access, handler: Handler<Call & Extra>): void;
  <F extends Shape>(address: string, access: Access, fields: F, handler: Handler<Call<F> & Extra>): void;
}

/** For a right that depends on what was sent; the one that always holds stands in the endpoint's first line. */
export function demand(user: User, access: Access): void {
  if (!may(user, access)) throw new Refusal(403, 'You do not have the right to do this');
}

/** What requests and events have in common: the right, then the fields, then the handler in its transaction. */
export class Endpoint<Extra> {
  readonly access: Access;
  readonly fields: Field<unknown> | undefined;
  readonly #handler: Handler<Call & Extra>;

  /** `check` may refuse a call before its handler sees it. */
  static register<Extra>(
    add: (address: string, endpoint: Endpoint<Extra>) => void,
    check?: (call: Call) => void,
  ): Register<Extra> {
    return (address: string, access: Access, ...rest: unknown[]) => {
      const handler = rest.pop() as Handler<Call & Extra>;
      const checked: typeof handler = (call) => {
        check?.(call);
        return handler(call);
      };
      add(address, new Endpoint(access, rest[0] as Shape | undefined, checked));
    };
  }

  private constructor(access: Access, fields: Shape | undefined, handler: Handler<Call & Extra>) {
    this.access = access;
    this.fields = fields && asField(fields);
    this.#handler = handler;
  }

  async answer(store: Store, caller: Caller, unread: unknown, extra: Extra): Promise<unknown> {
    demand(caller.user, this.access);
    const sent = this.fields?.parts.read(unread, 'request', { store, user: caller.user }) as Sent<unknown>;
    const { asOf } = Object(unread) as { asOf?: unknown };
    const basis = typeof asOf === 'number' ? asOf : undefined;
    // In a list, since a transaction itself gives no promise.
    const [first] = store.transaction(() => [this.#handler({ ...caller, ...extra, store, sent })], basis);
    const result = first instanceof Promise ? store.transaction(await first, basis) : first;
    if (result instanceof Refusal) throw result;
    return result;
  }
}
