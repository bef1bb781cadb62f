import type { ReactNode } from 'react';
import type { BoxPart } from './box-part';
import type { BoxSaveStep } from './box-save';
import type { BoxTab } from './box-tab';

/** A section of a settings dialog. A tab may have several. `Live` is the current data of the page. */
export interface BoxSection<Live, Body> {
  tab: BoxTab;
  shown?(live: Live): boolean;
  panel(live: Live): ReactNode;
  /** The questions that the section asks while saving. They are shown above the dialog. */
  dialogs?(answer: { confirm(): void; cancel(): void }): ReactNode;
  part?: BoxPart;
  steps?: readonly BoxSaveStep<Body>[];
  /** Adds the changes of the section to the body of the save request. */
  write?(body: Body): void;
  /** Whether saving this body may change the tables and views of the page, so that they must be read again. */
  rereads?(body: Body): boolean;
  /** Whether saving this body changes the rows that the person sees. */
  changesRows?(body: Body): boolean;
}

type Sections<Live, Body> = readonly BoxSection<Live, Body>[];

export const sectionShown = <Live, Body>({ shown, tab }: BoxSection<Live, Body>, live: Live): boolean =>
  shown ? shown(live) : tab.shown !== false;

/** The sections of each tab, in the order of the tabs. */
export function boxPanels<Live, Body>(sections: Sections<Live, Body>) {
  const panels = new Map<string, BoxSection<Live, Body>[]>();
  for (const section of sections) {
    const { value } = section.tab;
    panels.set(value, [...(panels.get(value) ?? []), section]);
  }
  return [...panels].map(([value, held]) => ({ value, sections: held }));
}

/** A tab is shown if at least one of its sections is. */
export const railTabsOf = <Live, Body>(sections: Sections<Live, Body>, live: Live): BoxTab[] =>
  boxPanels(sections).map(({ sections: held }) => ({
    ...held[0]!.tab,
    shown: held.some((section) => sectionShown(section, live)),
  }));

/** Adds a section after the others of its tab, or as a new last tab. */
export function withSectionAfter<Live, Body>(
  sections: Sections<Live, Body>,
  section: BoxSection<Live, Body>,
): BoxSection<Live, Body>[] {
  const last = sections.findLastIndex(({ tab }) => tab.value === section.tab.value);
  return sections.toSpliced(last < 0 ? sections.length : last + 1, 0, section);
}

/** Replaces all sections of the same tab, or adds a new last tab. */
export function withSectionInPlace<Live, Body>(
  sections: Sections<Live, Body>,
  section: BoxSection<Live, Body>,
): BoxSection<Live, Body>[] {
  const isReplaced = ({ tab }: BoxSection<Live, Body>) => tab.value === section.tab.value;
  const first = sections.findIndex(isReplaced);
  const others = sections.filter((each) => !isReplaced(each));
  return others.toSpliced(first < 0 ? others.length : first, 0, section);
}
