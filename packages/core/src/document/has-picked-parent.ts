/** `parentId` is undefined while nothing is picked, and null for the top level. */
export const hasPickedParent = (pick: { parentId?: string | null }) => pick.parentId !== undefined;
