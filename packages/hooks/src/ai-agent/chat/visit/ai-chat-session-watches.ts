import { createEnvironmentListStore } from '../../environments/environment-list-store';
import { createEarlierSummaryStore } from '../side-panel/earlier-summary-store';
import { createTaskPanelStore } from '../task/task-panel-store';
import { createAiMessageAlerts } from './ai-message-alerts';
import { watchAiProcessing } from './watch-ai-processing';

/** Every visit calls these functions. They create the stores and watchers that follow the local database. */
export const aiChatSessionWatches = {
  alerts: createAiMessageAlerts,
  processing: watchAiProcessing,
  taskPanel: createTaskPanelStore,
  earlierSummary: createEarlierSummaryStore,
  environmentList: createEnvironmentListStore,
};

export type AiChatSessionWatches = typeof aiChatSessionWatches;
