/*
 * Builds the two companions that take the site's requests for this computer, one for folders and
 * one for the browser. They differ only in their label and endpoints, and `takerOf` adds the
 * page's real timers, window and storage.
 */
import { systemTimers } from '@velmora/core/time/timers';
import { createBrowserLocalMemory } from '@velmora/core/web/platform/browser-local-memory';
import {
  browserRequestEndpoints,
  folderRequestEndpoints,
  type RequestEndpoints,
} from '@velmora/core/work-folder/computer-endpoints';
import { requestCallsOf } from '@velmora/core/work-folder/computer-requests';
import { createKeptAnswers } from './kept-answers';
import { requestTakerCompanion, type RequestTakerParts } from './request-taker';

type RunnerParts = Omit<RequestTakerParts, 'calls' | 'label' | 'timers' | 'page' | 'kept' | 'isSignedIn'> & {
  /** Returns the id of the signed-in person, or null. */
  ownerId(): string | null;
};

export const folderRunnerCompanion = (parts: RunnerParts) =>
  takerOf('FolderRunner', folderRequestEndpoints, parts);

export const browserRunnerCompanion = (parts: RunnerParts) =>
  takerOf('BrowserRunner', browserRequestEndpoints, parts);

/**
 * May stand below its two callers, because they use it only when they are called, after the module
 * has loaded.
 */
const takerOf = (label: string, endpoints: RequestEndpoints, { ownerId, ...parts }: RunnerParts) =>
  requestTakerCompanion({
    ...parts,
    label,
    calls: requestCallsOf(endpoints),
    timers: systemTimers,
    page: window,
    isSignedIn: () => ownerId() !== null,
    kept: createKeptAnswers(createBrowserLocalMemory(), () => {
      // The label keeps the two takers from sending each other's stored answers: for the owner
      // `lin`, the names are `FolderRunner:lin` and `BrowserRunner:lin`.
      const owner = ownerId();
      return owner === null ? null : `${label}:${owner}`;
    }),
  });
