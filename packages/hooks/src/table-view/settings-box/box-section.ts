import type { ReactNode } from 'react';
import type { BoxPart } from './box-part';
import type { BoxSaveStep } from './box-save';
import type { BoxTab } from './box-tab';

/** One section of a settings box. Several may share a tab. `Live` is what the page holds now. */
export interface BoxSection<Live, Body> {
  tab: BoxTab;
  shown?(live: Live): boolean;
  panel(live: Live): ReactNode;
  /** The questions of the section's steps. They lie over the box. */
  dialogs?(answer: { confirm(): void; cancel(): void }): ReactNode;
  part?: BoxPart;
  steps?: readonly BoxSaveStep<Body>[];
  /** Adds what the section changed to the body of the save. */
  write?(body: Body): void;
  /** This body may change what the page's lists say. */
  rereads?(body: Body): boolean;
  /** This body changes the rows that the reader sees. */
  changesRows?(body: Body): boolean;
}

type Sections<Live, Body> = readonly BoxSection<Live, Body>[];

export const sectionShown = <Live, Body>({ shown, tab }: BoxSection<Live, Body>, live: Live): boolean =>
  shown ? shown(live) : tab.shown !== false;

/** The sections of each tab, in the order of the rail. */
export function boxPanels<Live, Body>(sections: Sections<Live, Body>) {
  const panels = new Map<string, BoxSection<Live, Body>[]>();
  for (const section of sections) {
    const { value } = section.tab;
    panels.set(value, [...(panels.get(value) ?? []), section]);
  }
  return [...panels].map(([value, held]) => ({ value, sections: held }));
}

/** A tab is drawn while any of its sections is. */
export const railTabsOf = <Live, Body>(sections: Sections<Live, Body>, live: Live): BoxTab[] =>
  boxPanels(sections).map(({ sections: held }) => ({
    ...held[0]!.tab,
    shown: held.some((section) => sectionShown(section, live)),
  }));

/** Puts a section behind the others of its tab, or at the end of the rail. */
export function withSectionAfter<Live, Body>(
  sections: Sections<Live, Body>,
  section: BoxSection<Live, Body>,
): BoxSection<Live, Body>[] {
  const last = sections.findLastIndex(({ tab }) => tab.value === section.tab.value);
  return sections.toSpliced(last < 0 ? sections.length : last + 1, 0, section);
}

/** Puts a section in place of all others of its tab, or at the end of the rail. */
export function withSectionInPlace<Live, Body>(
  sections: Sections<Live, Body>,
  section: BoxSection<Live, Body>,
): BoxSection<Live, Body>[] {
  const isReplaced = ({ tab }: BoxSection<Live, Body>) => tab.value === section.tab.value;
  const first = sections.findIndex(isReplaced);
  const others = sections.filter((each) => !isReplaced(each));
  return others.toSpliced(first < 0 ? others.length : first, 0, section);
}
