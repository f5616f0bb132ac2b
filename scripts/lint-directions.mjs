import { dirname, relative, resolve } from 'node:path';

export const root = resolve(import.meta.dirname, '..');
export const pathOf = (file) => relative(root, file).split('\\').join('/');

/**
 * Which folder may import from which:
 * - `core` and `shared` of the console import no area; `server/platform` imports no area of the server;
 * - `shared` may use `core`, never the other way round;
 * - an area reaches another through its services, records and components, never into its pages or routes;
 *   on the server through files named `*.service.ts` and `*.model.ts` only;
 * - only a table of routes loads the pages or routes of another area, and only with `import()`;
 * - the server takes types from the console, and code from files named `*.model.ts` only.
 */
export const directions = {
  meta: { type: 'problem', schema: [], messages: { no: '{{from}} must not import {{to}}: {{why}}' } },
  create(context) {
    const from = pathOf(context.filename);
    const check = (node, typeOnly) => {
      if (!node.source?.value?.startsWith?.('.')) return;
      const to = pathOf(resolve(dirname(context.filename), node.source.value));
      const isRoute = node.type === 'ImportExpression' && /\.(routes|module)\.ts$/.test(from);
      const why = reason(place(from), place(to), to, { typeOnly, isRoute });
      if (why) context.report({ node, messageId: 'no', data: { from, to, why } });
    };
    return {
      ImportDeclaration: (node) => check(node, node.importKind === 'type'),
      ExportNamedDeclaration: (node) => check(node, node.exportKind === 'type'),
      ImportExpression: (node) => check(node, false),
      ExportAllDeclaration: (node) => check(node, false),
    };
  },
};

function place(path) {
  const [top, second, third] = path.split('/');
  if (top === 'src' && second === 'app') return { side: 'console', area: path.split('/').length > 3 ? third : '' };
  if (top === 'server' && second === 'areas') return { side: 'server', area: path.split('/').length > 3 ? third : '' };
  return { side: top === 'server' ? 'server' : top, area: second === 'platform' ? 'platform' : '' };
}

function reason(from, to, target, { typeOnly, isRoute }) {
  if (from.side === 'server' && to.side === 'console') {
    const shared = /\.model(\.ts)?$/.test(target);
    return typeOnly || shared ? '' : 'the server takes only types and *.model.ts files from the console';
  }
  if (from.side === 'console' && to.side === 'server') return 'the console must work without it';
  if (from.side !== to.side || !from.area || !to.area || from.area === to.area) return '';
  if (from.side === 'server') {
    if (from.area === 'platform') return 'the platform must not depend on an area';
    return to.area === 'platform' || /\.(service|model)(\.ts)?$/.test(target)
      ? ''
      : 'other areas may only import its *.service.ts and *.model.ts files';
  }
  if (from.area === 'core' && to.area === 'shared') return 'shared depends on core, not the other way round';
  if (['core', 'shared'].includes(to.area)) return '';
  if (['core', 'shared'].includes(from.area)) return `${from.area} must not depend on an area`;
  return /\.(page|routes|module)$/.test(target) && !isRoute
    ? 'only a table of routes loads the pages of another area, with import()'
    : '';
}

/**
 * The folders of both programs in layers, from the bottom. Folders that aren't listed contain pages: they are the top layer. An
 * entry with "console/" or "server/" is only for that side. On the other side, the folder of this name belongs to the pages.
 */
const layers = Object.values({
  'used by all': 'core input-guards platform push shared user-settings',
  fields: 'files label-filter labels record-views',
  'people and places': 'buildings companies history locations loyalty records rooms server/rates sharing staff',
  talk:
    'documents guest-journey-popup guest-messages guest-services internal-chat journey journey-item ' +
    'placeholders posts console/reports surveys',
  money: 'card-gateway expenses invoice-item-form invoices',
  work: 'tasks console/automation',
}).map((folders) => folders.split(' '));

function layerOf(side, folder) {
  const layer = layers.findIndex((folders) => folders.includes(folder) || folders.includes(`${side}/${folder}`));
  return layer < 0 ? layers.length : layer;
}

/** Files that import areas of higher layers. This list may only get shorter. */
export const upwards = {
  'src/app/companies/company-details.component.ts': ['documents', 'invoices'],
  'src/app/guest-messages/preview/guest-message-preview.dialog.ts': ['tasks'],
  'src/app/label-filter/label-filter-row.component.ts': ['companies', 'records'],
  'src/app/labels/label-field.component.ts': ['companies', 'records'],
  'server/areas/companies/company-form.ts': ['documents'],
  'server/areas/companies/index.ts': ['invoices'],
  'server/areas/history/index.ts': ['invoices', 'tasks'],
  'server/areas/guest-messages/journey-entry.ts': ['tasks'],
  'server/areas/records/system-values.service.ts': ['invoices'],
};

/**
 * An area imports from its own layer and those below, so that it can be read and tested without the pages that use it.
 * `import type` and `import()` are free, and so are tests.
 */
export const layering = {
  meta: {
    type: 'problem',
    schema: [],
    messages: {
      higher:
        '{{file}} must not import {{area}}, which is in a higher layer (see "The order of the areas" in docs/architecture.md)',
      unused: '{{file}} no longer imports {{area}}: remove it from the list in scripts/lint-directions.mjs',
    },
  },
  create(context) {
    const file = pathOf(context.filename);
    if (file.endsWith('.spec.ts')) return {};
    const from = place(file);
    const found = new Set();
    const check = (node) => {
      if (!node.source?.value.startsWith('.') || (node.importKind ?? node.exportKind) === 'type') return;
      const { side, area } = place(pathOf(resolve(dirname(context.filename), node.source.value)));
      if (side !== from.side || !area || layerOf(side, area) <= layerOf(side, from.area)) return;
      found.add(area);
      if (!upwards[file]?.includes(area)) context.report({ node, messageId: 'higher', data: { file, area } });
    };
    return {
      ImportDeclaration: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
      'Program:exit': (node) => {
        for (const area of upwards[file] ?? []) {
          if (!found.has(area)) context.report({ node, messageId: 'unused', data: { file, area } });
        }
      },
    };
  },
};
