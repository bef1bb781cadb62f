/*
 * Connects the coding feature to the site: its routes, its seed, and the hooks that start
 * registers. Requests for a folder pass through the interceptors that record commands and carry
 * out sandbox steps, while the agent gains the background order and a hook before its first
 * subtask. Removing an environment also clears its sandboxes.
 */
import { environmentWorkingEndpoint } from '@velmora/core/coding/sandbox-endpoints';
import { defineFeature } from '../../kit/feature';
import { serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { ownEnvironment } from '../environments/add-environment';
import { backgroundOrder } from './background-order';
import { commandRecordRoutes, recordCommands } from './command-records';
import { sandboxGitRoutes } from './sandbox/git-routes';
import { sandboxReadRoutes } from './sandbox/read-routes';
import { putToSleep } from './sandbox/sandbox-life';
import { carryOutInSandbox } from './sandbox/sandbox-steps';
import { makeOwnBranch } from './own-branch';
import { codingSeed } from './seed';
import { isFolderWorking } from './working';

export default defineFeature({
  routes: [
    ...sandboxReadRoutes,
    ...sandboxGitRoutes,
    ...commandRecordRoutes,
    serve(environmentWorkingEndpoint, ({ person, params }, { tables }) => ({
      data: { working: isFolderWorking(tables, ownEnvironment(tables, person.id, params.id).id) },
    })),
  ],
  seeds: { coding: codingSeed },
  start(site) {
    const { tables, services } = site;
    services.environments.intercept(recordCommands(site));
    services.environments.intercept(carryOutInSandbox(site));
    services.agent.addOrder(backgroundOrder);
    services.agent.beforeFirstSubtask(makeOwnBranch);
    if (site.keptFolder) endInterruptedWork(site);

    tables.work_folders.onChange(({ id: environmentId, row }) => {
      // A present row means a mere change; only a removal goes on. Each sandbox is put to sleep
      // while its rows still exist, then both rows are removed.
      if (row) return;
      for (const { id } of tables.sandboxFolders.where({ workFolderId: environmentId })) {
        putToSleep(site, id);
        tables.sandboxFolders.remove(id);
        tables.conversationSandboxes.remove(id);
      }
    });
  },
});

/** When the site last ended, its sandboxes stopped, and the results of running commands were lost. */
function endInterruptedWork(site: Site): void {
  const { sandboxFolders, commandRecords } = site.tables;
  for (const { id } of sandboxFolders.all()) putToSleep(site, id);
  // A record has no command_id until its answer arrives, so this finds the commands whose answer
  // can no longer come.
  for (const { id } of commandRecords.where({ state: 'running', command_id: null }))
    commandRecords.patch(id, { state: 'stopped', ended_at: site.time() });
}
