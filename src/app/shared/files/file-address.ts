import { environment } from '../../../environments/environment';

/** An address without a host, "/files/…", means the file store, wherever the console is served from. */
export const fileAddress = (address: string): string => address.replace(/^\/files\//i, environment.fileStorageUrl);
