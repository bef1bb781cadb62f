/*
 * Shows how many assets are already held and, if more than one may be picked, the button that adds
 * the picked ones. Both parts follow from the request alone, and `hasPickerFooter` tells in
 * advance whether there will be any.
 */
import type { AssetPickRequest } from '@velmora/core/asset-picker/asset-pick-request';
import {
  addPickedLabel,
  ASSET_PICKER_FULL_NOTE,
  ASSET_PICKER_WORDS,
} from '@velmora/core/asset-picker/asset-picker-words';
import { Button } from '@velmora/ui/button/button';

export interface PickerFooterProps {
  request: AssetPickRequest;
  pickedCount: number;
  onAdd(): void;
}

export function PickerFooter({ request, pickedCount, onAdd }: PickerFooterProps) {
  if (!hasPickerFooter(request)) return null;
  const { words, held, room, most } = request;
  return (
    <>
      <p className="grow text-center text-muted">
        {held && ASSET_PICKER_WORDS[words].held(held.count, held.most)}
        {held && room <= 0 && <span className="text-warning-ink">{ASSET_PICKER_FULL_NOTE}</span>}
      </p>
      {most > 1 && (
        <Button disabled={pickedCount === 0} onClick={() => onAdd()}>
          {addPickedLabel(pickedCount)}
        </Button>
      )}
    </>
  );
}

/**
 * A request for one asset without `held` needs no footer, because the first press already answers
 * it.
 */
export function hasPickerFooter({ held, most }: AssetPickRequest): boolean {
  return held !== undefined || most > 1;
}
