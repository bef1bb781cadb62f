import { systemTimers } from '@velmora/core/time/timers';
import {
  browserRequestWire,
  folderRequestWire,
  type RequestWire,
} from '@velmora/core/work-folder/computer-endpoints';
import { requestCallsOf } from '@velmora/core/work-folder/computer-requests';
import { requestTakerCompanion, type RequestTakerParts } from './request-taker';

type RunnerParts = Omit<RequestTakerParts, 'events' | 'calls' | 'label' | 'timers' | 'page'>;

export const folderRunnerCompanion = (parts: RunnerParts) =>
  takerOf('FolderRunner', folderRequestWire, parts);

export const browserRunnerCompanion = (parts: RunnerParts) =>
  takerOf('BrowserRunner', browserRequestWire, parts);

const takerOf = (label: string, wire: RequestWire, parts: RunnerParts) =>
  requestTakerCompanion({
    ...parts,
    label,
    events: wire.events,
    calls: requestCallsOf(wire),
    timers: systemTimers,
    page: window,
  });
