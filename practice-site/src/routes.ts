/*
 * Joins the route lists of the separate areas into one array that a server can search for the
 * route of a request. Spreading keeps it flat, with each area's routes together and in the order
 * in which that area lists them.
 */
import type { Route } from './route';
import { broadcastingRoutes } from './routes/broadcasting';
import { notificationRoutes } from './routes/notifications';
import { pageRoutes } from './routes/pages';
import { projectRoutes } from './routes/projects';
import { reportRoutes } from './routes/reports';
import { signInRoutes } from './routes/sign-in';
import { clientConfigRoutes } from './routes/client-config';
import { syncRoutes } from './routes/sync';
import { startUpRoutes } from './routes/start-up';
import { verificationRoutes } from './routes/verification';

export const routes: Route[] = [
  ...signInRoutes,
  ...startUpRoutes,
  ...verificationRoutes,
  ...broadcastingRoutes,
  ...syncRoutes,
  ...clientConfigRoutes,
  ...notificationRoutes,
  ...projectRoutes,
  ...pageRoutes,
  ...reportRoutes,
];
