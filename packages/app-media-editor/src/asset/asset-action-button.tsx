import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';

export interface AssetActionButtonProps {
  label: string;
  /** The visible text of the button, if it is not the whole label. */
  shownLabel?: string;
  icon: string;
  /**
   * Shows the label as text, as in a preview. Otherwise it is a tooltip, shown by the `TooltipBox` around the cards.
   */
  showLabel?: boolean;
  isBusy?: boolean;
  onClick(): void;
}

export function AssetActionButton({
  label,
  shownLabel = label,
  icon,
  showLabel = false,
  isBusy = false,
  onClick,
}: AssetActionButtonProps) {
  const press = { 'aria-disabled': isBusy || undefined, onClick: () => !isBusy && onClick() };
  if (showLabel) {
    return (
      <Button variant="outline" {...press}>
        <Icon name={icon} className="text-base" />
        {shownLabel}
      </Button>
    );
  }
  return (
    <IconButton
      label={label}
      data-tip={label}
      className="rounded-full border border-edge bg-surface-2 text-sm text-ink not-disabled:hover:bg-surface"
      {...press}
    >
      <Icon name={icon} />
    </IconButton>
  );
}
