import type { IncomingMessage } from 'node:http';
import type { FastifyInstance } from 'fastify';
import type { ServerOptions } from 'socket.io';

/** Cross-origin resource sharing (CORS): pages of these origins, and of no other, may send requests and read the answers. */
export function allowOrigins(http: FastifyInstance, origins: string[]): void {
  if (!origins.length) return;

  http.addHook('onRequest', async ({ method, headers }, reply) => {
    if (!origins.includes(headers.origin ?? '')) return undefined;
    reply.headers({ 'access-control-allow-origin': headers.origin, 'access-control-allow-credentials': 'true' });
    if (method !== 'OPTIONS') return undefined;
    return reply
      .code(204)
      .headers({
        'access-control-allow-methods': 'GET, POST, PUT, DELETE',
        'access-control-allow-headers': 'authorization, content-type',
        'access-control-max-age': '7200',
      })
      .send();
  });

  // Tells caches that the answer depends on the origin.
  http.addHook('onSend', async (_request, reply) => {
    reply.header('vary', [reply.getHeader('vary') ?? [], 'origin'].flat().join(', '));
  });
}

/** The same for the event socket. Browsers don't apply CORS to WebSockets, so the server checks the origin itself. */
export function socketOrigins(origins: string[]): Partial<ServerOptions> {
  const isWelcome = ({ headers: { origin, host } }: IncomingMessage) =>
    !origin || origins.includes(origin) || URL.parse(origin)?.host === host;
  return {
    cors: { origin: origins, credentials: true },
    allowRequest: (request, decide) => decide(null, isWelcome(request)),
  };
}
