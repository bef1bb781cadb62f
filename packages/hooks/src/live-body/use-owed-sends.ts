import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { usePageServices } from '../page/page-services-context';
import { createOwedSends } from './owed-sends';

/** It outlives the app that handed it a send. */
export const owedSendsOf = oncePerPage(({ signOutHasBegun }) => createOwedSends({ signOutHasBegun }));

export const useOwedSends = () => owedSendsOf(usePageServices());
