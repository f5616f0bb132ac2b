import { promisify } from 'node:util';
import { constants, gzip } from 'node:zlib';
import type { FastifyReply, FastifyRequest } from 'fastify';

const compressed = promisify(gzip);

/** Below this many characters it isn't worth it. */
const least = 1000;
/** From this many on, packing tightly takes longer than sending what it saves. */
const huge = 1_000_000;

/** Sends long JSON answers compressed to whoever can read them; files come compressed from the build. */
export async function compressJson(request: FastifyRequest, reply: FastifyReply, payload: unknown): Promise<unknown> {
  const json = String(reply.getHeader('content-type')).startsWith('application/json');
  if (!json || typeof payload !== 'string' || payload.length < least) return payload;
  if (!request.headers['accept-encoding']?.includes('gzip')) return payload;
  reply.header('content-encoding', 'gzip').header('vary', 'accept-encoding').removeHeader('content-length');
  // In as few pieces as it may be: each costs a turn of its own.
  return compressed(payload, payload.length < huge ? {} : { level: constants.Z_BEST_SPEED, chunkSize: huge });
}
