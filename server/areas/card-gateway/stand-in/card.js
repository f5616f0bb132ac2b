// Stands in for the card gateway's browser script, with the calls that the card page uses.
// The number stays in this browser: a source names only the brand, the last four digits and the expiry.
globalThis.Stripe = () => {
  // By the first digit of the number. Any digit that isn't listed counts as Mastercard when the
  // source is made.
  const brands = { 3: 'Amex', 4: 'Visa', 6: 'Discover' };

  function passesCheckDigit(number) {
    // This is the Luhn check. From the right, every second digit is doubled, and 9 is taken off a
    // result above 9. For "59" that is 9 + (10 - 9) = 10, which is divisible by 10 and passes.
    const weighted = [...number].reverse().map((digit, place) => digit * (place % 2 ? 2 : 1));
    return weighted.reduce((all, value) => all + (value > 9 ? value - 9 : value), 0) % 10 === 0;
  }

  function createCard(_type, { style = {} } = {}) {
    const listeners = [];
    let container;
    const box = (label, placeholder, longest, width, format) => {
      const input = Object.assign(document.createElement('input'), { placeholder, inputMode: 'numeric' });
      input.ariaLabel = label;
      input.style.cssText = `flex: ${width}; min-width: 0; padding: 0; border: 0; outline: 0; background: none`;
      const { color, fontFamily, fontSize } = style.base ?? {};
      Object.assign(input.style, { color, fontFamily, fontSize });
      input.addEventListener('input', () => {
        // The separators are removed before the text is cut, so they don't count towards the
        // limit. The formats add one only if another digit follows: "1234" stays as it is and
        // "12345" becomes "1234 5". Otherwise a separator at the end would return as soon as it
        // was deleted.
        input.value = format(input.value.replace(/\D/g, '').slice(0, longest));
        tell();
      });
      return input;
    };
    const boxes = [
      box('Card number', 'Card number', 16, '1 1 10.5em', (digits) => digits.replace(/(.{4})(?=.)/g, '$1 ')),
      box('Expiry', 'MM/YY', 4, '0 1 4em', (digits) => digits.replace(/^(..)(?=.)/, '$1/')),
      box('CVC', 'CVC', 4, '0 1 2.75em', (digits) => digits),
    ];
    const entered = () => boxes.map(({ value }) => value.replace(/\D/g, ''));

    /** While it is typed, a card may be incomplete. */
    function mistake(isFinal) {
      const [number, expiry, code] = entered();
      const [month, year] = [Number(expiry.slice(0, 2)), Number(expiry.slice(2))];
      // Numbers that start with 3 are complete with 15 digits, others with 16.
      const isWhole = number.length >= (number.startsWith('3') ? 15 : 16);
      if (isWhole && !passesCheckDigit(number)) return 'Your card number is invalid.';
      if (expiry.length === 4 && (month < 1 || month > 12)) return "Your card's expiration date is invalid.";
      // `Date.UTC` counts months from 0, so the typed month means the one after it. "1299" gives 1
      // January 2100, and the card is good until the end of December 2099.
      if (expiry.length === 4 && Date.UTC(2000 + year, month) <= Date.now()) return 'Your card has expired.';
      // Up to here only complete entries are judged, so nobody sees an error halfway through a
      // number. What is missing counts only when the form is sent.
      if (!isFinal) return undefined;
      if (!isWhole) return 'Your card number is incomplete.';
      if (expiry.length < 4) return "Your card's expiration date is incomplete.";
      return code.length < 3 ? "Your card's security code is incomplete." : undefined;
    }

    function tell() {
      // Needs `container`, so the card must be mounted before anything is typed. Listeners are
      // also told when all is well, without an `error`, so that they can clear their message.
      const message = mistake(false);
      container.classList.toggle('StripeElement--invalid', Boolean(message));
      for (const input of boxes) input.style.color = (message ? style.invalid : style.base)?.color ?? '';
      for (const listener of listeners) listener(message ? { error: { message } } : {});
    }

    return {
      mount(place) {
        container = typeof place === 'string' ? document.querySelector(place) : place;
        const row = document.createElement('div');
        row.style.cssText = 'display: flex; gap: 0.25em';
        row.append(...boxes);
        container.classList.add('StripeElement');
        container.replaceChildren(row);
      },
      on: (event, listener) => void (event === 'change' && listeners.push(listener)),
      source() {
        const [[number, expiry], message] = [entered(), mistake(true)];
        if (message) return { error: { message } };
        // The number 4242 4242 4242 4242 with 12/99 becomes "src_local_Visa_4242_1299".
        return { source: { id: `src_local_${brands[number[0]] ?? 'Mastercard'}_${number.slice(-4)}_${expiry}` } };
      },
    };
  }

  return { elements: () => ({ create: createCard }), createSource: async (card) => card.source() };
};
