/*
 * Registers the grant lists' row type and the executors service with the kit, and plants one
 * ordinary role in each seeded project.
 */
import { defineFeature } from '../../kit/feature';
import { createExecutors, type Executors } from '../../shared/permission/executors';
import type { GrantListRow } from '../../shared/permission/grant-lists';
import { SEEDED_PROJECTS } from '../people/seeded-projects';

declare module '../../kit/feature' {
  interface SiteRows {
    grantLists: GrantListRow;
  }
  interface SiteServices {
    executors: Executors;
  }
}

/**
 * Unlike the owner roles of the people seed, these set no isOwnerRole. The people in them are also
 * members of the same project there.
 */
const ROLES = [
  { id: 'atrium-design', projectId: SEEDED_PROJECTS.atrium, name: '設計', personIds: ['lin', 'chen'] },
  { id: 'harbour-shop', projectId: SEEDED_PROJECTS.harbour, name: '門市', personIds: ['wu'] },
];

// Each kind of thing serves its own permission routes: see `definePermissions`.
export default defineFeature({
  seeds: { roles: { plant: ({ tables }) => ROLES.forEach((role) => tables.projectRoles.put(role)) } },
  services: { executors: createExecutors },
});
