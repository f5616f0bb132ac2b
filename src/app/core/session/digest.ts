/** The lower-case hexadecimal SHA-256 of a text. */
export async function digest(text: string): Promise<string> {
  const bytes = new TextEncoder().encode(text);
  return [...(await sha256(bytes))].map((byte) => byte.toString(16).padStart(2, '0')).join('');
}

async function sha256(bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array> {
  // The browser's own digest exists only on https and on this machine's addresses.
  if (globalThis.crypto?.subtle) return new Uint8Array(await crypto.subtle.digest('SHA-256', bytes));
  const { sha256: byHand } = await import('@noble/hashes/sha2.js');
  return byHand(bytes);
}
