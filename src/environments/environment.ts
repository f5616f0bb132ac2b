/*
 * Marks the build as production and takes the other settings from deployment.
 */
import { deployment } from './deployment';
import type { Environment } from './environment.model';

export const environment: Environment = { production: true, ...deployment };
