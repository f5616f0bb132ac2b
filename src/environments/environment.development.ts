/*
 * Holds the settings of a development build, with its addresses taken from the origin that served
 * the page.
 */
import type { Environment } from './environment.model';

const { origin } = location;

export const environment: Environment = {
  production: false,
  serverURL: origin,
  fileStorageUrl: `${origin}/files/`,
  ipEchoURL: `${origin}/ip`,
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
