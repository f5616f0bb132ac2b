import { users } from './platform/accounts.ts';
import { startSession } from './platform/credentials.ts';
import { startServer } from './start.ts';

/** For the server's tests: a server on a free port that keeps nothing, and calls as any of the sample users. */
export async function startTestServer() {
  const { server, address } = await startServer({ port: 0, dataFolder: ':memory:', samplePassword: 'Sample2024!' });

  const as = (username: string) => {
    const user = users(server.store).by('username', username)[0]!;
    const { token } = startSession(server.store, user.id, 'full', { ip: '127.0.0.1', remember: false });
    const authorization = `Bearer ${btoa(`user&&&${user.id}&&&${user.customerId}&&&${token}`)}`;
    /** A body makes it a POST. Gives the status and what stands in `data`, or in `error` when it was refused. */
    const call = async <T = never>(path: string, body?: object): Promise<{ status: number; data: T; error?: string }> => {
      const response = await fetch(address + path, {
        method: body ? 'POST' : 'GET',
        headers: { authorization, ...(body && { 'content-type': 'application/json' }) },
        ...(body && { body: JSON.stringify(body) }),
      });
      return { status: response.status, ...((await response.json()) as { data: T }) };
    };
    return { user, token, call };
  };
  return { server, address, as };
}
