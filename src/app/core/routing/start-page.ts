/*
 * Turns a user's rights into the address of one page by searching an ordered table.
 */
import type { Right } from '../session/rights.model';
import type { UserSecurityFlags } from '../session/session.model';

/**
 * The order is the priority: whoever has both `taskManager` and `admin` gets '/main/task'. Without
 * a match, the result is undefined.
 */
const pages: [Right, string][] = [
  ['recordManager', '/main'],
  ['taskManager', '/main/task'],
  ['dashboard', '/main/dashboard'],
  ['chat', '/main/internal-chat'],
  ['manage', '/main/manage'],
  ['admin', '/main/administration'],
  ['alexa', '/main/alexa'],
  ['contactManager', '/main/records/contacts'],
  ['invoices', '/main/invoices'],
  ['posts', '/main/posts'],
  ['reports', '/main/reports'],
];

/** The first area that the user may open, of those that `isOpen`. */
export const startPage = (security: UserSecurityFlags, isOpen = (_path: string) => true): string | undefined =>
  pages.find(([flag, path]) => security[flag] && isOpen(path))?.[1];
