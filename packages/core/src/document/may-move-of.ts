/** `parentId` is absent while nothing is picked, and null when the top level is. */
export const mayMoveOf = (pick: { parentId?: string | null }) => pick.parentId !== undefined;
