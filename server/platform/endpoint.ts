import { may, type Access } from '../../src/app/core/session/rights.model.ts';
import type { User } from './accounts.ts';
import type { Caller } from './credentials.ts';
import { asField, type Field, type Fields, type Sent } from './fields.ts';
import { Refusal } from './refusal.ts';
import type { Store } from './store.ts';

/**
 * A request or an event of a signed-in user. User and customer come from the credential, never from the body. `sent` holds
 * the fields that the endpoint declares, validated and typed: `Call<typeof form>`.
 */
export interface Call<F = unknown> extends Caller {
  store: Store;
  sent: Sent<F>;
}

/** Any result but a promise, so that the compiler finds a handler that forgets to return its writing step. */
type Answer = void | null | string | number | boolean | (object & { then?: never });

/**
 * A handler runs in one transaction: when it throws, its writes are rolled back and its events aren't sent. To refuse a request
 * and still keep what was written (a counted wrong password, for example), it returns the `Refusal` instead of throwing it.
 *
 * A transaction can't wait for a promise. So an `async` handler does its slow work first, without writing, and returns a
 * function that writes and gives the answer. Records may have changed in the meantime: that function must read them again.
 *
 *     async ({ sent, store }) => {
 *       const password = await hashPassword(sent.password);
 *       return () => void users(store).update(sent.user.id, { password });
 *     }
 */
export type Handler<C> = (call: C) => Answer | Promise<() => Answer>;

/** The fields of a request, or a single field when the whole body is a list. */
export type Shape = Fields | Field<unknown>;

/** Registers an endpoint or an event: its address, the right that it needs, its fields (if any) and its handler. */
export interface Register<Extra> {
  (address: string, access: Access, handler: Handler<Call & Extra>): void;
  <F extends Shape>(address: string, access: Access, fields: F, handler: Handler<Call<F> & Extra>): void;
}

/** Refuses a user without this right. Handlers call it for a right that depends on what was sent. */
export function demand(user: User, access: Access): void {
  if (!may(user, access)) throw new Refusal(403, 'You do not have the right to do this');
}

/** What requests and events have in common: check the right, read the fields, run the handler in a transaction. */
export class Endpoint<Extra> {
  readonly access: Access;
  readonly fields: Field<unknown> | undefined;
  readonly #handler: Handler<Call & Extra>;

  /** `check` runs before each handler and can refuse the call by throwing. */
  static register<Extra>(
    add: (address: string, endpoint: Endpoint<Extra>) => void,
    check?: (call: Call & Extra) => void,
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
    // Optimistic locking: the version of the store that the user's change is based on.
    const { asOf } = Object(unread) as { asOf?: unknown };
    const version = typeof asOf === 'number' ? asOf : undefined;
    // Wrapped in an array, because `transaction` must not return a promise.
    const [first] = store.transaction(() => [this.#handler({ ...caller, ...extra, store, sent })], version);
    const result = first instanceof Promise ? store.transaction(await first, version) : first;
    if (result instanceof Refusal) throw result;
    return result;
  }
}
