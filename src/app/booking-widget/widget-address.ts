/** Adds a parameter to the widget's address from the customer's setting. Empty if the setting isn't a complete address. */
export function widgetAddress(setting: unknown, parameter: string, id: number): string {
  if (typeof setting !== 'string' || !URL.canParse(setting)) return '';
  const address = new URL(setting);
  address.searchParams.set(parameter, String(id));
  return `${address.protocol}//${address.host}${address.pathname}${address.search}`;
}
