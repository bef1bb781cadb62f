import type { HttpClient } from '@velmora/core/http/http-client';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { whenIdle } from '@velmora/core/web/when-idle';
import type { KeptViews } from '../custom-table/kept-views';
import { createKeptViewKeepers } from './kept-view-keepers';

export interface PageKeptViewsParts {
  /** Always asks the site, and never reads the copies of views on the device. */
  http: HttpClient;
  person: { id: string; name: string };
  connectivity: Pick<Connectivity, 'isOnline' | 'subscribe'>;
  schedule?(work: () => void): void;
}

const keepers = createKeptViewKeepers();

/** Stops them for good, because the page is left after its store was cleared. */
export const stopPageKeptViews = keepers.stop;

export const createPageKeptViews = ({ schedule = whenIdle, ...parts }: PageKeptViewsParts): KeptViews =>
  keepers.open(async () => {
    const [{ pageLocalWorkspaceStore }, { openKeptViews }] = await Promise.all([
      import('./page-local-workspace-store'),
      import('../custom-table/kept-views/open-kept-views'),
    ]);
    return openKeptViews({ ...parts, store: pageLocalWorkspaceStore });
  }, schedule);
