/**
 * For the browser's own date field, which drops the signs of "1/5/2027" and makes December 20 of the year 27 of it: the day is
 * that of the whole text, in the order of the field. What lies far from any day of a document isn't `validity.valid`.
 */
export function readMeantDay(box: HTMLInputElement): void {
  Object.assign(box, { min: '1900-01-01', max: '2199-12-31' });
  let typed = '';
  for (const event of ['focus', 'pointerdown']) box.addEventListener(event, () => (typed = ''));
  box.addEventListener('keydown', ({ key }) => (typed = key.length === 1 ? typed + key : ''));
  box.addEventListener('keyup', () => {
    const figures = /^(\d+)[-./ ](\d+)[-./ ](\d+)$/.exec(typed)?.slice(1) ?? [];
    const order = new Intl.DateTimeFormat().formatToParts().filter(({ type }) => type !== 'literal');
    const [year, month, day] = ['year', 'month', 'day'].map(
      (name) => figures[order.findIndex(({ type }) => type === name)],
    );
    // Two figures for each are read rightly by the field itself, whose order may be another than the browser's.
    if (year?.length !== 4 || `${month}${day}`.length > 3) return;
    box.value = `${year}-${month!.padStart(2, '0')}-${day!.padStart(2, '0')}`;
    box.dispatchEvent(new Event('input', { bubbles: true, composed: true }));
  });
}
