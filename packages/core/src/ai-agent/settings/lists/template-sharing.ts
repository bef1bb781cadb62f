/** 作為範本分享, as the form of an agent or a skill holds it. */
export interface SharingBoxes {
  sharedAsTemplate: boolean;
  /** Only the owner may turn `sharedAsTemplate`. */
  mayShare: boolean;
}

/** Sent only when it was turned in this form. Otherwise a save would undo what another window has turned since. */
export function sharingFieldOf(draft: SharingBoxes, saved: SharingBoxes): { shared_as_template?: boolean } {
  const isTurned = draft.mayShare && draft.sharedAsTemplate !== saved.sharedAsTemplate;
  return isTurned ? { shared_as_template: draft.sharedAsTemplate } : {};
}
