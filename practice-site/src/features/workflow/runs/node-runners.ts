import type { NodeRunner } from './node-work';
import { ACTION_RUNNERS } from './runners/action-runners';
import { FLOW_RUNNERS } from './runners/flow-runners';
import { TRIGGER_RUNNERS } from './runners/trigger-runners';

/** What each type of node does, by the name of the type. A sub-workflow is started by the engine itself. */
export const NODE_RUNNERS: Readonly<Record<string, NodeRunner>> = {
  ...TRIGGER_RUNNERS,
  ...FLOW_RUNNERS,
  ...ACTION_RUNNERS,
};
