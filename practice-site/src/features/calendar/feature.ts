import { defineFeature } from '../../kit/feature';
import { calendarRoutes } from './calendar-routes';
import { calendarSeed } from './calendar-seed';

/** The events and the undated rows of the 行事曆, both made of the rows of tables. */
export default defineFeature({ routes: calendarRoutes, seeds: { calendar: calendarSeed } });
