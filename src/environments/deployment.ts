import type { Environment } from './environment.model';

const { origin } = location;

/** Everything but what a kind of build decides. */
export const deployment: Omit<Environment, 'production'> = {
  serverURL: origin,
  fileStorageUrl: `${origin}/files/`,
  attachmentUrl: `${origin}/files/`,
  ipEchoURL: `${origin}/ip`,
  cardScriptURL: `${origin}/gateway/card.js`,
  videoHost: 'https://www.youtube.com',
  imageEditorURL: 'https://pixlr.com/',
  fontCatalogueURL: 'https://fonts.google.com/',
  productionHosts: [],
  placeSearch: { url: '', key: '' },
  push: {
    apiKey: '',
    publicKey: '',
    authDomain: '',
    databaseURL: '',
    projectId: '',
    storageBucket: '',
    messagingSenderId: '',
    appId: '',
  },
};
