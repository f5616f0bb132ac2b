import type { Page, WebSocketRoute } from '@playwright/test';

/**
 * Controls the event connection of a page. While it is cut, other requests still work. `heard` can change or delay incoming
 * events. `hold` delays all of them until the returned function is called.
 */
export async function eventsOf(
  page: Page,
  {
    isCut = false,
    heard = (text) => text,
  }: { isCut?: boolean; heard?: (text: string) => string | Promise<string> } = {},
) {
  const ends: WebSocketRoute[] = [];
  let isAllowed: Promise<void> | undefined;
  const connect = (near: WebSocketRoute) => {
    const far = near.connectToServer();
    // One after the other, so that they stay in order.
    let last = Promise.resolve();
    far.onMessage((packet) => {
      last = last.then(async () => {
        await isAllowed;
        near.send(typeof packet === 'string' ? await heard(packet) : packet);
      });
    });
  };
  await page.routeWebSocket(/\/socket\.io\//, (near) => {
    ends.push(near);
    if (!isCut) connect(near);
  });
  return {
    hold: () => {
      const { promise, resolve } = Promise.withResolvers<void>();
      isAllowed = promise;
      return () => {
        isAllowed = undefined;
        resolve();
      };
    },
    restore: () => {
      isCut = false;
      ends.forEach(connect);
    },
    cut: async () => {
      isCut = true;
      await Promise.all(ends.splice(0).map((end) => end.close()));
    },
  };
}
