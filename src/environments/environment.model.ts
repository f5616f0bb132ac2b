/** The settings of one deployment. */
export interface Environment {
  production: boolean;
  /** Base address of the application server. */
  serverURL: string;
  /** Base address under which uploaded files are found by their name. */
  fileStorageUrl: string;
  /** The same for the files of task comments. */
  attachmentUrl: string;
  /** Answers with {ip}: the address from which a sign-in comes. */
  ipEchoURL: string;
  /** The card gateway's browser script: "https://js.stripe.com/v3/", or the local server's stand-in. */
  cardScriptURL: string;
  /** Plays the videos of posts; the content security policy has to allow it. */
  videoHost: string;
  /** Outside pages that administrators are led to: one that edits images, one that lists web fonts. */
  imageEditorURL: string;
  fontCatalogueURL: string;
  /** Parts of the production console's host names: at any other address the booking widget is a demonstration. */
  productionHosts: string[];
  /**
   * Finds addresses for the dashboard: asked with `text` and `apiKey`, it answers in GeoJSON. Without a `key` it isn't asked.
   */
  placeSearch: { url: string; key: string };
  /** The push project's settings for web apps; without an `apiKey` and a `publicKey` the console does without push messages. */
  push: {
    apiKey: string;
    /** The project's public key for web push, as base64url: the browser binds its subscription to it. */
    publicKey: string;
    authDomain: string;
    databaseURL: string;
    projectId: string;
    storageBucket: string;
    messagingSenderId: string;
    appId: string;
  };
}
