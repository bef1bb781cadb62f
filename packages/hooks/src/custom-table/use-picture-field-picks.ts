import type { AssetPickAnswer } from '@velmora/core/asset-picker/asset-pick-request';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { pickedPictures, valueAfterAdd } from '@velmora/core/custom-table/field-input/picture-values';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import type { PickedUploadsParts } from '../media-editor/asset/picked-uploads';
import { useLatest } from '../shared/use-latest';
import { useIsMounted } from '../shared/use-is-mounted';
import { createPicturePicks } from './picture-picks';

/** Uploads the pictures chosen in the asset picker, and adds each finished choice to the value of the field. */
export function usePictureFieldPicks(
  parts: PickedUploadsParts,
  field: CustomTableField,
  value: unknown,
  onChange: (value: unknown) => void,
) {
  const latest = useLatest({ parts, field, value, onChange });
  const isMounted = useIsMounted();
  const [picks] = useState(createPicturePicks);
  const [take] = useState(() => async (answer: AssetPickAnswer): Promise<void> => {
    if (answer === null) return;
    const heldCount = () => pickedPictures(latest.read().field, latest.read().value).length;
    const { parts: uploadParts, field: fieldAtStart } = latest.read();
    const { pictures } = await picks.take(uploadParts, fieldAtStart, answer, heldCount);
    if (pictures.length === 0 || !isMounted()) return;

    const now = latest.read();
    const next = valueAfterAdd(now.field, now.value, pictures);
    // Another choice may end before this value has been drawn, and must be added to it.
    latest.set({ ...now, value: next });
    now.onChange(next);
  });

  return {
    pending: useStore(
      picks,
      useShallow((state) => state.picks.flatMap(({ items }) => items)),
    ),
    /** Whether a file is being prepared for the upload, which takes seconds for some photos. */
    isPreparing: useStore(picks, (state) => state.picks.some(({ items }) => items.length === 0)),
    error: useStore(picks, (state) => state.error),
    take,
    refuse: picks.refuse,
  };
}
