/** The kinds of a new internal chat, in the order of the dialog. */
export const NEW_CHAT_KINDS = ['one-on-one', 'group'] as const;
export type NewChatKind = (typeof NEW_CHAT_KINDS)[number];

export interface NewChatChoice {
  kind: NewChatKind;
  participantIds: readonly string[];
}

export const NEW_CHAT_START: NewChatChoice = { kind: 'one-on-one', participantIds: [] };

export function mayCreateChat({ kind, participantIds }: NewChatChoice): boolean {
  return kind === 'group' || participantIds.length === 1;
}

/** Changing to a one-on-one chat keeps only the person who was picked first. */
export function withKindPicked({ participantIds }: NewChatChoice, kind: NewChatKind): NewChatChoice {
  return { kind, participantIds: kind === 'group' ? participantIds : participantIds.slice(0, 1) };
}

/** Picking a second person makes it a group. Removing people never makes it a one-on-one chat again. */
export function withPeopleTicked({ kind }: NewChatChoice, ids: readonly string[]): NewChatChoice {
  return { kind: ids.length > 1 ? 'group' : kind, participantIds: ids };
}
