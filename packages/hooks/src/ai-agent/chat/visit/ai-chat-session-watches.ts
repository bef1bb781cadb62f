import { createWorkFolderStore } from '../../environments/work-folder-store';
import { createEarlierSummaryStore } from '../side-panel/earlier-summary-store';
import { createTaskPanelStore } from '../task/task-panel-store';
import { createAiMessageAlerts } from './ai-message-alerts';
import { watchAiProcessing } from './watch-ai-processing';

/** The functions that create what every visit watches in the local database. */
export const aiChatSessionWatches = {
  alerts: createAiMessageAlerts,
  processing: watchAiProcessing,
  taskPanel: createTaskPanelStore,
  earlierSummary: createEarlierSummaryStore,
  workFolder: createWorkFolderStore,
};

export type AiChatSessionWatches = typeof aiChatSessionWatches;
