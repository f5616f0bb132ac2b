import { dirname, relative, resolve } from 'node:path';

const root = resolve(import.meta.dirname, '..');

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
    const from = relative(root, context.filename).split('\\').join('/');
    const check = (node, typeOnly) => {
      if (!node.source?.value?.startsWith?.('.')) return;
      const to = relative(root, resolve(dirname(context.filename), node.source.value))
        .split('\\')
        .join('/');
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
  if (from.side === 'console' && to.side === 'server') return 'the console does not know the server';
  if (from.side !== to.side || !from.area || !to.area || from.area === to.area) return '';
  if (from.side === 'server') {
    if (from.area === 'platform') return 'the platform knows no area';
    return to.area === 'platform' || /\.(service|model)(\.ts)?$/.test(target)
      ? ''
      : 'take it from a service of that area';
  }
  if (from.area === 'core' && to.area === 'shared') return 'shared builds on core';
  if (['core', 'shared'].includes(to.area)) return '';
  if (['core', 'shared'].includes(from.area)) return `${from.area} serves every area and knows none`;
  return /\.(page|routes|module)$/.test(target) && !isRoute ? 'pages belong to their own area' : '';
}
