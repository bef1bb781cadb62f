import { defineFeature } from '../../kit/feature';
import type { Site } from '../../kit/site';
import type { Belonging } from '../../shared/permission/grantees';
import { variableRoutes } from './variable-routes';
import { SEEDED_PROJECTS } from '../people/seeded-projects';

declare module '../../kit/feature' {
  interface SiteRows {
    variables: VariableRow;
  }
}

/** A plain value that workflows read as `$vars.name`. It is no secret. */
export interface VariableRow extends Belonging {
  id: string;
  name: string;
  value: string;
  /** Counts the changes. */
  version?: number;
}

/** The variables of the workflow's project, or of its owner for a private workflow. */
export const variablesOf = ({ tables }: Site, { projectId, ownerId }: Belonging): Record<string, string> =>
  Object.fromEntries(
    tables.variables
      .where(projectId === null ? { projectId, ownerId } : { projectId })
      .map(({ name, value }) => [name, value]),
  );

const SEEDED = [
  { id: 'shop-name', projectId: SEEDED_PROJECTS.harbour, name: 'shopName', value: '港邊書店' },
  { id: 'large-order', projectId: SEEDED_PROJECTS.harbour, name: 'largeOrder', value: '1000' },
  { id: 'my-greeting', projectId: null, name: 'greeting', value: '您好' },
];

export default defineFeature({
  routes: variableRoutes,
  seeds: {
    variables: {
      plant: ({ tables }) => SEEDED.forEach((row) => tables.variables.put({ ...row, ownerId: 'lin' })),
    },
  },
});
