import { POINTS_PICK, POINTS_PICK_LABEL } from '../credentials/points-pick';
import type { PickerOption } from '../form/picker-option';
import { PRIVATE_PLACE_LABEL } from '../sharing/place-groups';
import type { UsableCredential } from './usable-credentials';

export const KEY_LABEL = '金鑰';
export const KEYS_FAILED = '金鑰清單載入失敗。';
export const KEYS_RELOAD = '重新整理';
const KEYS_LOADING = '正在載入金鑰…';

/** The options for paying: points first, then the person's own keys, then those of each project. */
export function paymentKeyChoices(choices: readonly UsableCredential[], loading: boolean): PickerOption[] {
  if (loading) return [{ value: POINTS_PICK, label: KEYS_LOADING }];
  const groups = Map.groupBy(choices, ({ place }) => place?.name ?? null);
  const ofPlaces = [...groups.values()].toSorted((one, other) => rankOf(one[0]!) - rankOf(other[0]!));
  return [
    { value: POINTS_PICK, label: POINTS_PICK_LABEL },
    ...ofPlaces.flat().map((key) => ({ value: key.id, label: key.name, ...keyGroup(key) })),
  ];
}

/** The section of the select that contains a key. */
function keyGroup({ place }: Pick<UsableCredential, 'place'>) {
  return { group: place?.name ?? PRIVATE_PLACE_LABEL, groupKey: place ? `project ${place.name}` : 'private' };
}

const rankOf = ({ place }: UsableCredential) => (place ? 1 : 0);
