/*
 * Draws a wide button with an icon beside a title and a muted line of explanation, and keeps no
 * state of its own.
 */
import { Icon } from '@velmora/ui/button/icon';

export interface SourceChoiceButtonProps {
  test: string;
  icon: string;
  title: string;
  line: string;
  /**
   * Called at each press. The element has the type `button`, so a press inside a form does not
   * submit it.
   */
  onClick: () => void;
}

/** A button for one of the ways to create a view. */
export const SourceChoiceButton = ({ test, icon, title, line, onClick }: SourceChoiceButtonProps) => (
  <button
    type="button"
    data-test={test}
    onClick={onClick}
    className="flex w-full cursor-pointer items-start gap-3 rounded-xl border border-edge p-3 text-left transition-colors hover:bg-surface-hover active:bg-surface-press"
  >
    <Icon name={icon} className="mt-0.5 shrink-0 text-base text-primary-ink" />
    <span className="min-w-0">
      <span className="block font-semibold">{title}</span>
      <span className="block text-xs text-muted">{line}</span>
    </span>
  </button>
);
