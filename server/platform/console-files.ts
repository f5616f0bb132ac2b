import { existsSync } from 'node:fs';
import staticFiles from '@fastify/static';
import type { FastifyInstance } from 'fastify';

import type { ContentPolicy } from './content-policy.ts';

/** The build puts a digest of the contents into these names: what they name never changes. */
const namedByContents = /(^|[\\/])(media[\\/].+|main|chunk|worker|styles|polyfills)-[\w-]{8}\.\w+(\.br|\.gz)?$/;

/** Serves the built console: its files, and its one page under every address that a browser may open. */
export async function serveConsole(http: FastifyInstance, folder: string | undefined, policy: ContentPolicy) {
  const built = folder && existsSync(folder);
  if (built) {
    await http.register(staticFiles, {
      root: folder,
      preCompressed: true,
      wildcard: true,
      index: false,
      cacheControl: false,
      // Every file gets the policy: it also binds a worker, and a page or drawing that is opened by its own name.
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
    // Browsers ask for it beside a file or a page that names no icon.
    http.get('/favicon.ico', (_request, reply) => reply.sendFile('tolvifavicon.png'));
  }
  http.setNotFoundHandler((request, reply) => {
    const page = request.method === 'GET' && request.headers.accept?.includes('text/html');
    if (built && page) return reply.sendFile('index.html');
    return reply.code(404).send({ error: `There is nothing at ${request.url.split('?')[0]}` });
  });
}
