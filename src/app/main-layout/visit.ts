import type { UserTrackingAction } from '../core/user-security.service';

/** The path of an address, without query, matrix parameters and fragment. */
export const pathOf = (address: string): string => address.split(/[?;#]/)[0]!;

/** The report about a visited page. Undefined for pages that aren't reported. */
export function visitOf(path: string): UserTrackingAction | undefined {
  const [module = '', ...parts] = path.split('/').slice(2);
  const idPlace = parts.findIndex((part) => !Number.isNaN(parseInt(part, 10)));
  const id = idPlace < 0 ? null : parts.splice(idPlace, 1)[0]!;
  const submodule = idPlace === 0 ? null : parts.shift();
  if (module === 'records' && submodule === 'child') return undefined;
  return { url: path, module, submodule, action: parts[0] ?? null, id };
}
