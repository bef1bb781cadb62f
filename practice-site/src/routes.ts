import type { Route } from './route';
import { pageRoutes } from './routes/pages';
import { signInRoutes } from './routes/sign-in';
import { startUpRoutes } from './routes/start-up';

export const routes: Route[] = [...signInRoutes, ...startUpRoutes, ...pageRoutes];
