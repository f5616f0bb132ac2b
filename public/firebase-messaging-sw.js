// Receives push messages for the console, also while none of its pages is open. The push library looks for this name.
self.addEventListener('push', (event) => {
  event.waitUntil(
    self.clients.matchAll({ type: 'window', includeUncontrolled: true }).then((pages) => {
      const open = pages.find((page) => page.visibilityState === 'visible');
      if (open) return open.postMessage(event.data?.json());
      return self.registration.showNotification('Message Receieved', { body: 'Click to view', icon: '/logo.png' });
    }),
  );
});

// The device has a new token. Only a page can tell the server; without one, the next start does.
self.addEventListener('pushsubscriptionchange', (event) => {
  event.waitUntil(
    self.clients
      .matchAll({ type: 'window', includeUncontrolled: true })
      .then((pages) => pages[0]?.postMessage('tokenChanged')),
  );
});
