/** The customer's setting with one parameter set; empty unless the setting is an absolute address. */
export function widgetAddress(setting: unknown, parameter: string, id: number): string {
  if (typeof setting !== 'string' || !URL.canParse(setting)) return '';
  const address = new URL(setting);
  address.searchParams.set(parameter, String(id));
  return `${address.protocol}//${address.host}${address.pathname}${address.search}`;
}
