/*
 * Draws a restart button while a new build is ready and nothing otherwise; the build's way selects
 * the tooltip text, and a press asks the bridge to restart.
 */
import { Button } from '@velmora/ui/button/button';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { UPDATE_TEXTS } from '../../shared/update-texts';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import { TOOLTIP_OPTIONS } from './title-bar-button';
import { useReadyUpdate } from './use-ready-update';

/** Restarts the program into the new build. Only shown when one is ready. */
export function UpdateButton({ updates }: { updates: VelmoraDesktop['updates'] | undefined }) {
  const ready = useReadyUpdate(updates);
  // A ready build implies a bridge, but the compiler cannot infer that, so both are tested.
  if (!updates || !ready) return null;
  return (
    <Tooltip content={UPDATE_TEXTS[ready.way].restartTooltip} options={TOOLTIP_OPTIONS}>
      <Button
        size="title-bar"
        data-test="title-bar-update"
        onClick={() => void updates.restartNow()}
        className="mr-2"
      >
        更新
      </Button>
    </Tooltip>
  );
}
