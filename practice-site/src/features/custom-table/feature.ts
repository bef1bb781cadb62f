import { defineFeature } from '../../kit/feature';
import { tableRights } from './table-rights';
import { tableRoutes } from './table-routes';

export default defineFeature({ routes: [...tableRights.routes, ...tableRoutes] });
