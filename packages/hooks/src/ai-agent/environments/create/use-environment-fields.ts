/*
 * Holds the name, place and folder of the form. The place and folder it returns are derived at
 * each render from the stored picks and the offered places, so a pick that no longer fits is
 * hidden without an effect to reset it.
 */
import {
  type EnvironmentCreateErrors,
  isPickedFolder,
  NO_ERRORS,
} from '@velmora/core/ai-agent/environments/create/environment-create-form';
import {
  type EnvironmentPlace,
  folderPickPlaceOf,
} from '@velmora/core/ai-agent/environments/create/environment-places';
import type { PickedFolder } from '@velmora/core/platform/folder-picking';
import { useState } from 'react';
import { useOptionalFolderPicking } from '../../../platform/platform-context';

export interface EnvironmentFields {
  /** Null if no place is offered. */
  place: EnvironmentPlace | null;
  setPlace(next: EnvironmentPlace): void;
  name: string;
  setName(text: string): void;
  folder: PickedFolder | null;
  pickFolder(): Promise<void>;
  clearFolder(): void;
}

export function useEnvironmentFields(
  places: readonly EnvironmentPlace[],
  showErrors: (errors: EnvironmentCreateErrors) => void,
): EnvironmentFields {
  const folderPicking = useOptionalFolderPicking();
  const [name, setName] = useState('');
  const [pickedPlace, setPickedPlace] = useState<EnvironmentPlace | null>(null);
  // Stored together with the place, because another place may have been picked before the folder dialog closes.
  const [picked, setPicked] = useState<{ place: EnvironmentPlace | null; folder: PickedFolder } | null>(null);
  // If b is picked from `[a, b]` and then no longer offered, the place becomes a. The pick itself
  // stays stored, so b is used again once it is offered again.
  const place = places.find((offered) => offered === pickedPlace) ?? places[0] ?? null;

  return {
    place,
    setPlace(next) {
      setPickedPlace(next);
      setPicked(null);
      showErrors(NO_ERRORS);
    },
    name,
    setName,
    folder: picked?.place === place ? picked.folder : null,
    async pickFolder() {
      const answer = await folderPicking?.pick(folderPickPlaceOf(place));
      if (!answer) return;
      if (isPickedFolder(answer)) {
        // `place` is the one from the render in which the dialog was opened. If another was picked
        // meanwhile, `folder` stays null for it.
        setPicked({ place, folder: answer });
        showErrors(NO_ERRORS);
      } else {
        showErrors({ ...NO_ERRORS, path: answer.refusal });
      }
    },
    clearFolder: () => setPicked(null),
  };
}
