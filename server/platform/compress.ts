import { promisify } from 'node:util';
import { constants, gzip } from 'node:zlib';
import type { FastifyReply, FastifyRequest } from 'fastify';

const compressed = promisify(gzip);

/** Shorter answers (in characters) are sent as they are: compressing them saves nothing. */
const least = 1000;
/** Longer answers are compressed at the fastest level: a better one takes longer than the saved bytes would. */
const huge = 1_000_000;

/** Compresses long JSON answers for clients that accept gzip. The console's files are compressed by the build. */
export async function compressJson(request: FastifyRequest, reply: FastifyReply, payload: unknown): Promise<unknown> {
  const json = String(reply.getHeader('content-type')).startsWith('application/json');
  if (!json || typeof payload !== 'string' || payload.length < least) return payload;
  if (!request.headers['accept-encoding']?.includes('gzip')) return payload;
  reply.header('content-encoding', 'gzip').header('vary', 'accept-encoding').removeHeader('content-length');
  // Large chunks: each chunk costs one turn of the event loop.
  return compressed(payload, payload.length < huge ? {} : { level: constants.Z_BEST_SPEED, chunkSize: huge });
}
