import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { usePageServices } from '../page/page-services-context';
import { createBackgroundSender } from './background-sender';

/** Kept when the person leaves the app that has unsent changes. */
export const backgroundSenderOf = oncePerPage(({ signOutHasBegun }) =>
  createBackgroundSender({ signOutHasBegun }),
);

export const useBackgroundSender = () => backgroundSenderOf(usePageServices());
