import { defineFeature } from '../../kit/feature';
import { ownRows } from '../../kit/sync-stream';
import { createEnvironments, type Environments } from './environments';
import { environmentRoutes } from './routes';

declare module '../../kit/feature' {
  interface SiteServices {
    environments: Environments;
  }
}

export default defineFeature({
  routes: environmentRoutes,
  services: { environments: createEnvironments },
  streams: { my_work_folders: { isDefault: true, rows: ownRows('work_folders', 'user_id') } },
});
