/**
 * Runs the hosted card form: it mounts the card fields, shows their errors, and on submit turns
 * the card into a source and posts that to the server.
 */
const gateway = Stripe();
const card = gateway.elements().create('card', { style: { base: { fontSize: '16px' } } });
const form = document.querySelector('form');
const say = (text = '') => (document.querySelector('[role=alert]').textContent = text);

card.mount('#card');
card.on('change', ({ error }) => say(error?.message));

form.addEventListener('submit', async (event) => {
  event.preventDefault();
  const { source, error } = await gateway.createSource(card);
  if (error) return say(error.message);
  // The address already carries `shortCode` and `cardOwnerId` after its "#". With the source
  // added, the body is complete.
  const body = new URLSearchParams(location.hash.slice(1));
  body.set('cardToken', source.id);
  const reply = await fetch('storeCard', { method: 'POST', body })
    .then((response) => response.json())
    .catch(() => ({ error: "The gateway can't be reached." }));
  form.hidden = !reply.error;
  say(reply.error ?? 'Your card is stored. You can close this page.');
});
