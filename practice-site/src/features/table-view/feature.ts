import { defineFeature } from '../../kit/feature';
import { VIEW_RIGHTS } from './view-rights';
import { columnsRoute, viewRoutes } from './view-routes';

export default defineFeature({
  routes: [...Object.values(VIEW_RIGHTS).flatMap(({ routes }) => routes), ...viewRoutes, columnsRoute],
});
