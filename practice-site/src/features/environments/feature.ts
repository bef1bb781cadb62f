/*
 * Registers the Environment routes, the service that carries steps to an Environment, and a
 * default stream of the `work_folders` rows selected by `user_id`.
 */
import { defineFeature } from '../../kit/feature';
import { ownRows } from '../../kit/sync-stream';
import { createEnvironments, type Environments } from './environments';
import { environmentRoutes } from './routes';
import { environmentSettingsRoutes } from './settings-routes';

declare module '../../kit/feature' {
  interface SiteServices {
    environments: Environments;
  }
}

export default defineFeature({
  routes: [...environmentRoutes, ...environmentSettingsRoutes],
  services: { environments: createEnvironments },
  streams: { my_work_folders: { isDefault: true, rows: ownRows('work_folders', 'user_id') } },
});
