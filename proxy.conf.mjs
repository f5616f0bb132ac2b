// What `ng serve` doesn't have itself, it asks the local server for: requests, events and files.
const target = process.env.LOCAL_SERVER ?? 'http://127.0.0.1:4201';

const consolePages = /^\/((login|main|payments|document|tolvi-admin)\b|$|\?)/;
const consoleFiles = /^\/(@|node_modules\/|assets\/|media\/|[^/]+\.\w+($|\?))/;

export default {
  '/socket.io': { target, ws: true },
  '/': {
    target,
    bypass: ({ url, headers }) =>
      (consolePages.test(url) && headers.accept?.includes('text/html')) || consoleFiles.test(url) ? url : undefined,
  },
};
