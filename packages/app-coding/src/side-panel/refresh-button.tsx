/*
 * Draws an icon button with one text as both label and tooltip; it keeps no state and calls
 * onRefresh without passing on the click event.
 */
import { ENVIRONMENT_VIEW_WORDS as WORDS } from '@velmora/core/coding/environment-view-words';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';

export function RefreshButton({ onRefresh }: { onRefresh(): void }) {
  return (
    <Tooltip content={WORDS.refresh}>
      <IconButton label={WORDS.refresh} className="text-sm" onClick={() => onRefresh()}>
        <Icon name="reconnect" />
      </IconButton>
    </Tooltip>
  );
}
