import {
  AI_TOOL_TRIGGER,
  ERROR_TRIGGER,
  FORM_TRIGGER,
  SCHEDULE_TRIGGER,
  WEBHOOK_TRIGGER,
} from '../../node-types/trigger-types';
import { MANUAL_TRIGGER } from '@velmora/core/workflow/run/run-button';
import type { NodeRunner } from '../node-work';

/**
 * Returns the data with which the run was started. If a person has pressed 「執行」 there is none, for example no call of
 * the webhook. The output then is `json`, which has the same keys with empty or default values.
 */
const startDataOr =
  (json: object): NodeRunner =>
  ({ startItems }) => [startItems ?? [{ json }]];

export const TRIGGER_RUNNERS: Readonly<Record<string, NodeRunner>> = {
  [MANUAL_TRIGGER]: startDataOr({}),
  [SCHEDULE_TRIGGER]: (work) => startDataOr({ timestamp: work.site.time() })(work),
  [WEBHOOK_TRIGGER]: startDataOr({ method: 'POST', headers: {}, query: {}, body: {} }),
  [FORM_TRIGGER]: startDataOr({}),
  [AI_TOOL_TRIGGER]: startDataOr({}),
  [ERROR_TRIGGER]: startDataOr({ workflow: {}, execution: {} }),
};
