import type { Route } from './route';
import { notificationRoutes } from './routes/notifications';
import { pageRoutes } from './routes/pages';
import { signInRoutes } from './routes/sign-in';
import { chatConfigRoutes } from './routes/client-config';
import { syncRoutes } from './routes/sync';
import { startUpRoutes } from './routes/start-up';

export const routes: Route[] = [
  ...signInRoutes,
  ...startUpRoutes,
  ...syncRoutes,
  ...chatConfigRoutes,
  ...notificationRoutes,
  ...pageRoutes,
];
