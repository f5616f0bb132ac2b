/*
 * Builds the settings of a deployment in which the page's own origin also serves the files and the
 * gateway script. The type leaves out production, so code that completes these settings has to
 * supply it.
 */
import type { Environment } from './environment.model';

/**
 * An origin has no slash at its end, so the paths appended to it begin with one.
 */
const serverURL = location.origin;

/** Everything but what a kind of build decides. */
export const deployment: Omit<Environment, 'production'> = {
  serverURL,
  fileStorageUrl: `${serverURL}/files/`,
  attachmentUrl: `${serverURL}/files/`,
  ipEchoURL: `${serverURL}/ip`,
  cardScriptURL: `${serverURL}/gateway/card.js`,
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
