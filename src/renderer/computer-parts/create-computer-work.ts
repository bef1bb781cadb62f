/*
 * Connects the parts that exchange data between the site and this computer, and returns them as
 * one source of the id and one list of companions. There are two sources of the id: `reported`
 * asks the site each time, and `thisComputer` adds the stored copy to it. Which of the two a part
 * receives matters, because some parts delete data depending on the id. One report is shared by
 * the reporting companion and both runners.
 */
import { readTaskBrowserComputer } from '@velmora/core/ai-agent/requests/task-requests';
import type { ConversationWork, ThisComputer } from '@velmora/core/platform/platform-interfaces';
import { systemTimers } from '@velmora/core/time/timers';
import type { OwnerCopy } from '@velmora/core/web/owner-copy/owner-copy';
import { pageBrowserConversationRows } from '../built-in-browser/browser-conversation-rows';
import { browserProfileCompanion } from '../built-in-browser/browser-profile';
import { goneBrowserConversations } from '../built-in-browser/gone-browser-conversations';
import { pageEnvironmentRows } from '../work-folder/environment-rows';
import { createGoneEnvironments } from '../work-folder/gone-environments';
import type { Companion } from './companion';
import { createComputerReport } from './computer-report';
import type { ComputerSurroundings } from './create-computer-parts';
import { desktopThisComputer } from './desktop-this-computer';
import { keptThisComputer } from './kept-this-computer';
import { browserRunnerCompanion, folderRunnerCompanion } from './runner-companions';
import type { RequestTakerParts } from './request-taker';
import { pageTaskRows, workStoppedElsewhere } from './work-stopped-elsewhere';

/** Everything that is exchanged between the site and this computer. */
export interface ComputerWork {
  thisComputer: ThisComputer;
  /** The companions in the order in which they start. */
  companions(): readonly Companion[];
}

export interface ComputerWorkParts extends ComputerSurroundings {
  thisComputerCopy: OwnerCopy<string>;
  /**
   * Asked again when needed, because forgetting can be paused after this work was created.
   */
  isForgettingPaused(): boolean;
  stopWork(work: ConversationWork): Promise<void>;
  onWorkStopped: RequestTakerParts['onWorkStopped'];
  beforeSignOut: RequestTakerParts['beforeSignOut'];
}

export function createComputerWork(parts: ComputerWorkParts): ComputerWork {
  const { bridge, http, tokens, connectivity, onWorkStopped, beforeSignOut } = parts;
  const { computer, programWindows, builtInBrowser } = bridge;
  const { platform } = bridge.client;

  // Reads the current sign-in at each call, so it follows a change of person. It is null while
  // nobody is signed in.
  const ownerId = () => tokens.current()?.ownerId ?? null;
  // Used below for the gone environments and the gone browser conversations. With the stored id,
  // these could act without the site having confirmed which computer this is.
  const reported = desktopThisComputer({ http, computer, platform });
  const report = createComputerReport({ computer, programWindows, platform, timers: systemTimers });
  const goneEnvironments = createGoneEnvironments({
    thisComputer: reported,
    programWindows,
    folderForgetting: bridge.folderForgetting,
    rows: pageEnvironmentRows(),
    isPaused: parts.isForgettingPaused,
  });

  // For uses that delete nothing by the id: the page's own questions and the check for work
  // stopped elsewhere. The copy comes from the caller, which also offers it to the page.
  const thisComputer = keptThisComputer({
    thisComputer: reported,
    copy: parts.thisComputerCopy,
    ownerId,
    connectivity,
  });

  // Both runners get the same hooks, so stopped work and the last answers before sign-out are
  // handled for folders and the browser alike.
  const runnerParts = { computer, programWindows, report, ownerId, onWorkStopped, beforeSignOut };

  return {
    thisComputer,
    // Each call creates most companions anew, but the report and the gone environments are the
    // same objects every time. The caller starts them from first to last, so moving an entry
    // changes the order of the start.
    companions: () => [
      report.companion,
      folderRunnerCompanion({ ...runnerParts, runner: bridge.folderRunner }),
      browserRunnerCompanion({ ...runnerParts, runner: bridge.browserRunner }),
      workStoppedElsewhere({
        thisComputer,
        programWindows,
        rows: pageTaskRows(),
        stopWork: parts.stopWork,
        localFolder: bridge.localFolder,
      }),
      goneEnvironments,
      browserProfileCompanion(builtInBrowser),
      goneBrowserConversations({
        thisComputer: reported,
        programWindows,
        builtInBrowser,
        rows: pageBrowserConversationRows(),
        // Binds the HTTP client, so that the companion needs to know only the conversation's id.
        browserComputerOf: (conversationId) => readTaskBrowserComputer(http, conversationId),
      }),
    ],
  };
}
