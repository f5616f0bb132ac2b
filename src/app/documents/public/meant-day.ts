/**
 * For the browser's own date field, which drops the signs of "1/5/2027" and makes December 20 of the year 27 of it: the day is
 * that of the whole text, in the order of the field. What lies far from any day of a document isn't `validity.valid`.
 */
export function readMeantDay(box: HTMLInputElement): void {
  Object.assign(box, { min: '1900-01-01', max: '2199-12-31' });
  let typed = '';
  for (const event of ['focus', 'pointerdown']) box.addEventListener(event, () => (typed = ''));
  const read = () => {
    const figures = /^(\d+)[-./ ](\d+)[-./ ](\d+)$/.exec(typed)?.slice(1) ?? [];
    const order = new Intl.DateTimeFormat().formatToParts().filter(({ type }) => type !== 'literal');
    const [year, month, day] = ['year', 'month', 'day'].map((name) =>
      figures[order.findIndex(({ type }) => type === name)]?.padStart(2, '0'),
    );
    const meant = `${year}-${month}-${day}`;
    // The field's order may be another than the browser's: what it has read rightly by itself stands.
    if (year?.length !== 4 || [meant, `${year}-${day}-${month}`].includes(box.value)) return;
    box.value = meant;
    box.dispatchEvent(new Event('input', { bubbles: true, composed: true }));
  };
  box.addEventListener('keyup', read);
  box.addEventListener('keydown', ({ key }) => {
    // Who types quickly presses Enter before the last figure is up.
    read();
    // On many keyboards, "/" needs it.
    if (key !== 'Shift') typed = key.length === 1 ? typed + key : '';
  });
}
