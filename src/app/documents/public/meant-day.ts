/**
 * Corrects dates that are typed into a native date field. The browser ignores the separators in "1/5/2027" and can read it as
 * December 20 in the year 27. This function reads the whole typed text, in the order of the field. Dates before 1900 or after
 * 2199 make the field invalid.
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
    // The order of the field can differ from the browser's. If the browser has read the date correctly, its value is kept.
    if (year?.length !== 4 || [meant, `${year}-${day}-${month}`].includes(box.value)) return;
    box.value = meant;
    box.dispatchEvent(new Event('input', { bubbles: true, composed: true }));
  };
  box.addEventListener('keyup', read);
  box.addEventListener('keydown', ({ key }) => {
    // Reads the date here too, because fast typists press Enter before the last digit's key is released.
    read();
    // The Shift key is ignored, because many keyboards need it to type "/".
    if (key !== 'Shift') typed = key.length === 1 ? typed + key : '';
  });
}
