import type { Page, WebSocketRoute } from '@playwright/test';

/** Controls the event connection of a page. While it is cut, other requests still work. `heard` can change incoming events. */
export async function eventsOf(page: Page, { isCut = false, heard = (text: string) => text } = {}) {
  const ends: WebSocketRoute[] = [];
  const connect = (near: WebSocketRoute) => {
    const far = near.connectToServer();
    far.onMessage((packet) => near.send(typeof packet === 'string' ? heard(packet) : packet));
  };
  await page.routeWebSocket(/\/socket\.io\//, (near) => {
    ends.push(near);
    if (!isCut) connect(near);
  });
  return {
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
