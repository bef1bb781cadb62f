const PERSON_COLOURS = ['pink', 'orange', 'green', 'blue', 'purple'] as const;

/** The colour is calculated from the id, so that a person has the same colour in every window. */
function personColour(userId: string): (typeof PERSON_COLOURS)[number] {
  const sum = userId.split('').reduce((total, unit) => total + unit.charCodeAt(0), 0);
  return PERSON_COLOURS[sum % PERSON_COLOURS.length]!;
}

export const personColourValue = (userId: string) => `var(--color-petal-${personColour(userId)})`;

export function withColour<Member extends { id: string }>(member: Member): Member & { colour: string } {
  return { ...member, colour: personColourValue(member.id) };
}
