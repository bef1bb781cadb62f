/*
 * Turns the keys picked for an agent into select boxes, one for each provider row, and writes a
 * new pick back. An agent stores an empty text for payment in points, whereas the select uses
 * POINTS_PICK, so keySelectOf and withKeyPicked must convert in opposite directions.
 */
import { POINTS_PICK, POINTS_PICK_LABEL } from '../../../credentials/points-pick';
import type { KeyPicks } from '../agents/agent-draft';
import type { CredentialChoice } from '../tools/credential-slots';
import type { KeySlotColumn, ModelKeyRow } from './model-picks';

export const MODEL_KEY_NOTE = `每一家的模型用你替它選的金鑰付費；選「${POINTS_PICK_LABEL}」就改用點數。`;
export const MODEL_KEYS_LOAD_FAILED = '金鑰清單載入失敗，請重新整理再試一次。';

const UNREAD_KEY_LABEL = '已選一把金鑰';
const MISSING_KEY_LABEL = '找不到這把金鑰，請重新選';

export type ModelKeyChoices = Readonly<Record<string, readonly CredentialChoice[]>>;

export interface KeyReadState {
  loading: boolean;
  failure: 'refused' | 'failed' | null;
}

export interface KeySelect {
  value: string;
  options: { value: string; label: string }[];
}

/** A key is only called missing once the list was read and lacks it. Otherwise people might remove a key that works. */
export function keySelectOf(
  row: ModelKeyRow,
  choices: ModelKeyChoices | undefined,
  picks: KeyPicks,
  { loading, failure }: KeyReadState,
): KeySelect {
  // `||` rather than `??`, because an empty text also means points.
  const value = picks[row.column] || POINTS_PICK;
  const options = [
    { value: POINTS_PICK, label: POINTS_PICK_LABEL },
    ...(choices?.[row.choices] ?? []).map(({ id, name }) => ({ value: id, label: name })),
  ];
  // The current value must be among the options, or the select could not show it. With 'k9' picked
  // and the list still loading, 'k9' is added under a neutral label.
  if (!options.some((option) => option.value === value)) {
    options.push({ value, label: loading || failure ? UNREAD_KEY_LABEL : MISSING_KEY_LABEL });
  }
  return { value, options };
}

/**
 * Returns a copy, so `picks` itself stays as it was.
 */
export function withKeyPicked(picks: KeyPicks, column: KeySlotColumn, value: string): KeyPicks {
  return { ...picks, [column]: value === POINTS_PICK ? '' : value };
}
