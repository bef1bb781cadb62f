/*
 * Draws parts of the shell whose code is imported separately from the page. Each wrapper passes
 * its loader to a hook, draws nothing until the hook returns the module, and then hands its own
 * props on unchanged.
 */
import { useStore } from 'zustand';
import type { NotificationPanelProps } from '../../rail/notification-panel';
import { NotLoaded } from '../../screens/not-loaded';
import type { ToastHostProps } from '../toast/toast-host';
import type { NewReleaseOfferProps } from '../new-release-offer';
import type { WaitingQuestionToastsProps } from '../waiting-question-toasts';
import { useLateArea, useLatePart } from './use-late-part';

/**
 * The loaders stand outside the components, so that each render passes the same function to the
 * hook.
 */
const loadToastHost = () => import('../toast/toast-host');
const loadNewReleaseOffer = () => import('../new-release-offer');
const loadWaitingQuestionToasts = () => import('../waiting-question-toasts');
const loadNotificationPanel = () => import('../../rail/notification-panel');

export function LateToastHost(props: ToastHostProps) {
  // The selector returns a boolean, so this wrapper is drawn again when the first message comes or
  // the last one goes, and not for each message in between.
  const hasMessages = useStore(props.store, ({ messages }) => messages.length > 0);
  const part = useLateArea(loadToastHost, hasMessages);
  // If the toasts themselves could not be loaded, no toast can report it.
  if (part === 'failed')
    return (
      <NotLoaded className="fixed right-4 bottom-4 z-50 h-auto rounded-lg border border-line bg-surface-2" />
    );
  return part && <part.ToastHost {...props} />;
}

export function LateNotificationPanel(props: NotificationPanelProps) {
  // `onClose` lets the hook close the panel if its code did not load. Otherwise `open` would stay
  // true with nothing on the screen.
  const part = useLatePart(loadNotificationPanel, props.open, props.onClose);
  return part && <part.NotificationPanel {...props} />;
}

export function LateWaitingQuestionToasts(props: WaitingQuestionToastsProps) {
  // Nobody opens this part, so it never counts as open. It is still drawn once its code is there.
  const part = useLatePart(loadWaitingQuestionToasts, false);
  return part && <part.WaitingQuestionToasts {...props} />;
}

export function LateNewReleaseOffer(props: NewReleaseOfferProps) {
  const part = useLatePart(loadNewReleaseOffer, true);
  return part && <part.NewReleaseOffer {...props} />;
}
