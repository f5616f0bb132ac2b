const strict = {
  'default-src': ["'self'"],
  'script-src': ["'self'"],
  'style-src': ["'self'", "'unsafe-inline'"],
  'img-src': ["'self'", 'data:', 'blob:', 'https:'],
  'media-src': ["'self'", 'blob:'],
  'font-src': ["'self'", 'data:'],
  // The console can be configured to use an application server on another host.
  'connect-src': ["'self'", 'https:', 'wss:'],
  'worker-src': ["'self'", 'blob:'],
  'frame-src': ["'self'"],
  'object-src': ["'none'"],
  'base-uri': ["'self'"],
  'frame-ancestors': ["'none'"],
};

type Sources = Partial<Record<keyof typeof strict, string[]>>;

/**
 * What a page of this server may load and who may frame it. An area widens it in its `setUp`:
 * - for the console, which is one page whatever its address: `server.policy.allow({ 'frame-src': ['https://pay.example'] })`;
 * - for the console only where it is opened below an address: `server.policy.allowBelow('/payments/', { … })`;
 * - for a page that it sends itself: `reply.header('content-security-policy', server.policy.header({ 'frame-ancestors':
 *   ["'self'"] }))`.
 */
export class ContentPolicy {
  #console: Sources = strict;
  readonly #below = new Map<string, Sources>();

  allow(more: Sources): void {
    this.#console = widened(this.#console, more);
  }

  allowBelow(path: string, more: Sources): void {
    this.#below.set(path, more);
  }

  /** The header for a file of the console that is requested at this address. */
  headerAt(address: string): string {
    return this.header([...this.#below].find(([path]) => address.startsWith(path))?.[1]);
  }

  header(more: Sources = {}): string {
    return Object.entries(widened(this.#console, more))
      .map(([directive, sources]) => `${directive} ${sources.join(' ')}`)
      .join('; ');
  }
}

function widened(policy: Sources, more: Sources): Sources {
  const result = { ...policy };
  for (const directive of Object.keys(more) as (keyof Sources)[]) {
    // A directive with 'none' must have no other source.
    const before = result[directive]!.filter((source) => source !== "'none'");
    result[directive] = [...new Set([...before, ...more[directive]!])];
  }
  return result;
}
