import { environment } from '../../../environments/environment';

/** Completes an address such as "/files/…" with the host of the file store, which may differ from the console's. */
export const fileAddress = (address: string): string => address.replace(/^\/files\//i, environment.fileStorageUrl);
