/*
 * Joins the older route groups into one array, which the feature module turns into kit routes. A
 * further group is served only once it is spread in here.
 */
import type { Route } from './route';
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
  ...syncRoutes,
  ...clientConfigRoutes,
  ...projectRoutes,
  ...pageRoutes,
  ...reportRoutes,
];
