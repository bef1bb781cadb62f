import { defineFeature } from '../../kit/feature';
import { ownRows } from '../../kit/sync-stream';
import { createComputers, type Computers } from './computers';
import { computerRoutes } from './routes';

declare module '../../kit/feature' {
  interface SiteServices {
    computers: Computers;
  }
}

export default defineFeature({
  routes: computerRoutes,
  services: { computers: createComputers },
  streams: {
    my_computers: { isDefault: true, rows: ownRows('computers', 'user_id') },
  },
});
