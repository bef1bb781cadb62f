/** The switch 作為範本分享 in the form of an agent or a skill. */
export interface SharingBoxes {
  sharedAsTemplate: boolean;
  /** Whether the person may change `sharedAsTemplate`. Only the owner may. */
  mayShare: boolean;
}

/** Only sent if the switch was changed in this form. Otherwise a save would undo a change from another window. */
export function sharingFieldOf(draft: SharingBoxes, saved: SharingBoxes): { shared_as_template?: boolean } {
  const isChanged = draft.mayShare && draft.sharedAsTemplate !== saved.sharedAsTemplate;
  return isChanged ? { shared_as_template: draft.sharedAsTemplate } : {};
}
