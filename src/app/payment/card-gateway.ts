import { environment } from '../../environments/environment';

interface Outcome {
  error?: { message: string };
}

interface CardElement {
  mount(container: HTMLElement): void;
  on(event: 'change', listener: (event: Outcome) => void): void;
}

/** The functions of the payment gateway's script that the page uses. */
type GatewayScript = (key: string) => {
  elements(): { create(type: 'card', options: object): CardElement };
  createSource(card: CardElement): Promise<Outcome & { source?: { id: string } }>;
};

const style = {
  base: {
    color: '#32325d',
    fontFamily: '"Helvetica Neue", Helvetica, sans-serif',
    fontSmoothing: 'antialiased',
    fontSize: '16px',
    '::placeholder': { color: '#aab7c4' },
  },
  invalid: { color: '#fa755a', iconColor: '#fa755a' },
};

/**
 * Adds the gateway's card field to the container. Returns a function that exchanges the card for a source, i.e. a token. The
 * console never receives the card number.
 */
export async function mountCard(key: string, container: HTMLElement, changed: (mistake: string) => void) {
  await new Promise((onload, onerror) =>
    document.head.append(
      Object.assign(document.createElement('script'), { src: environment.cardScriptURL, onload, onerror }),
    ),
  );
  const client = (globalThis as unknown as { Stripe: GatewayScript }).Stripe(key);
  const card = client.elements().create('card', { style });
  card.mount(container);
  card.on('change', ({ error }) => changed(error?.message ?? ''));
  return () => client.createSource(card);
}
