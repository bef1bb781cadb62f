import { defineFeature } from '../../kit/feature';
import { scheduledWorkOrders } from './orders';
import { scheduledWorkRoutes } from './routes';
import { runScheduledWork } from './run-scheduled-work';
import type { ScheduledWork } from './scheduled-work';

declare module '../../kit/feature' {
  interface SiteRows {
    scheduledWork: ScheduledWork;
  }
}

export default defineFeature({
  routes: scheduledWorkRoutes,
  start(site) {
    for (const order of scheduledWorkOrders) site.services.agent.addOrder(order);
    runScheduledWork(site);
  },
});
