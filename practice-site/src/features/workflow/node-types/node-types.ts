import type { NodeType } from '@velmora/core/workflow/node-form/node-type';
import { ACTION_TYPES } from './action-types';
import { FLOW_TYPES } from './flow-types';
import { TRIGGER_TYPES } from './trigger-types';

/** The node types of this site, in the order in which it lists them. */
export const NODE_TYPES: readonly NodeType[] = [...TRIGGER_TYPES, ...FLOW_TYPES, ...ACTION_TYPES];

const BY_NAME = new Map(NODE_TYPES.map((type) => [type.name, type]));

export const nodeTypeOf = (name: string): NodeType | undefined => BY_NAME.get(name);
