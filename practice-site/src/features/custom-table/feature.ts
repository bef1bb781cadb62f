import { defineFeature } from '../../kit/feature';
import { tableListRoute } from './table-list';
import { tableRights } from './table-rights';
import { tableRoutes } from './table-routes';

export default defineFeature({ routes: [...tableRights.routes, ...tableRoutes, tableListRoute] });
