import { existsSync } from 'node:fs';
import staticFiles from '@fastify/static';
import type { FastifyInstance } from 'fastify';

import type { ContentPolicy } from './content-policy.ts';

/** Files whose name holds a hash of their contents. They never change, so browsers may cache them for ever. */
const namedByContents = /(^|[\\/])(media[\\/].+|main|chunk|worker|styles|polyfills)-[\w-]{8}\.\w+(\.br|\.gz)?$/;

/** Serves the built console. Every address that is no file gets `index.html`, as a single-page application needs. */
export async function serveConsole(http: FastifyInstance, folder: string | undefined, policy: ContentPolicy) {
  const built = folder && existsSync(folder);
  if (built) {
    await http.register(staticFiles, {
      root: folder,
      preCompressed: true,
      wildcard: true,
      index: false,
      cacheControl: false,
      // Every file gets the content security policy, because workers and SVG files that are opened by themselves need it too.
      setHeaders: (reply, path) =>
        void reply.headers({
          'cache-control': namedByContents.test(path) ? 'public, max-age=31536000, immutable' : 'no-cache',
          'content-security-policy': policy.headerAt(reply.request.url),
          'referrer-policy': 'same-origin',
          'x-content-type-options': 'nosniff',
          vary: 'accept-encoding',
        }),
    });
    http.get('/', (_request, reply) => reply.sendFile('index.html'));
    // Browsers ask for this address when a page names no icon, for example for a file that is opened by itself.
    http.get('/favicon.ico', (_request, reply) => reply.sendFile('tolvifavicon.png'));
  }
  http.setNotFoundHandler((request, reply) => {
    const page = request.method === 'GET' && request.headers.accept?.includes('text/html');
    if (built && page) return reply.sendFile('index.html');
    return reply.code(404).send({ error: `There is nothing at ${request.url.split('?')[0]}` });
  });
}
