import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { viewSettingPath } from '@velmora/core/table-view/view-setting-path';
import { unfilledTabLine } from '@velmora/core/table-view/view-words';
import { useValueFromStores } from '@velmora/hooks/shared/use-value-from-stores';
import { boxStores } from '@velmora/hooks/table-view/settings-box/box-save';
import { useBoxTab } from '@velmora/hooks/table-view/settings-box/box-tab';
import { boxPanels, railTabsOf, sectionShown } from '@velmora/hooks/table-view/settings-box/box-section';
import type {
  ViewBoxCallbacks,
  ViewBoxParts,
  ViewBoxSection,
} from '@velmora/hooks/table-view/settings-box/open-view-box';
import { useLateBoxRefusal } from '@velmora/hooks/table-view/settings-box/use-late-box-refusal';
import { useViewBoxState } from '@velmora/hooks/table-view/settings-box/use-view-box-state';
import { useViewBoxOpening } from '@velmora/hooks/table-view/settings-box/use-view-box-opening';
import type { ViewPicks } from '@velmora/hooks/table-view/settings-box/view-basic-part';
import type { ViewBoxPage, ViewPicksContext } from '@velmora/hooks/table-view/settings-box/view-box-basis';
import { Fragment, useMemo, useState } from 'react';
import { useRefusalToast } from '../../toast/use-refusal-toast';
import { SettingBoxFrame } from '../settings-box/setting-box-frame';
import { standardViewSections } from './standard-view-sections';

/** What one kind of view adds to its settings. Read once, when the box opens. */
export interface ViewBoxExtension<Kind extends TableViewKind> {
  /** What only this kind has in 基本設定. */
  picks?(context: ViewPicksContext<Kind>): ViewPicks;
  /** Returns the sections of the box in place of the standard ones. */
  extend?(
    standard: readonly ViewBoxSection<Kind>[],
    parts: ViewBoxParts<Kind>,
  ): readonly ViewBoxSection<Kind>[];
}

export interface ViewBoxProps<Kind extends TableViewKind> extends ViewBoxCallbacks<Kind> {
  kind: Kind;
  /** The view as the page lists it now. Null for one that is not saved yet, which 儲存 makes. */
  view: TableView<Kind> | null;
  /** The view's Source Table as the page lists it now. */
  table: CustomTable;
  /** The tab that the page's address names. */
  openTab?: string | null;
  extension?: ViewBoxExtension<Kind>;
  /** How many imports into the table have ended, as far as the page heard of them. */
  importsFinished?: number;
}

/** What the settings of one kind are handed. */
export type KindViewBoxProps<Kind extends TableViewKind> = Omit<ViewBoxProps<Kind>, 'kind' | 'extension'>;

/**
 * The settings of a view, the same for every kind. Key it by the view's id, or by the table for a view that is not saved
 * yet: all that it holds belongs to one opening.
 */
export function ViewBox<Kind extends TableViewKind>(props: ViewBoxProps<Kind>) {
  const { view, table, importsFinished = 0, extension } = props;
  const { basis, sections, box } = useViewBoxOpening<Kind>({
    ...props,
    picks: extension?.picks,
    sections: (parts) => {
      const standard = standardViewSections(parts);
      return extension?.extend?.(standard, parts) ?? standard;
    },
  });
  const { dirty, deleting: _, ...answers } = useViewBoxState(box, basis);
  useLateBoxRefusal(box.save, view?.name ?? basis.word, useRefusalToast());
  // 儲存 is off while something is missing, and the open tab may not be the one that says so.
  const [stores] = useState(() => [...boxStores(box.save, box.parts), basis.tab]);
  const unfilled = useValueFromStores(stores, () => {
    const missing = sections.find(({ part }) => part?.incomplete?.())?.tab;
    return missing && missing.value !== basis.tab.getState().tab ? unfilledTabLine(missing.label) : '';
  });
  // The same elements while the page's view and table stay, so that another open tab draws no panel again.
  const page = useMemo(() => ({ view, table, importsFinished }), [view, table, importsFinished]);
  const panels = useMemo(() => panelsOf(sections, page), [sections, page]);
  const { request, confirm, cancel } = box.save.getState();

  return (
    <SettingBoxFrame
      {...answers}
      shownError={answers.shownError || unfilled}
      unsaved={dirty}
      ownPath={view && viewSettingPath(basis.kind, view.id)}
      heading={basis.word}
      tabs={railTabsOf(sections, page)}
      tab={useBoxTab(basis.tab)}
      onTabChange={basis.tab.getState().open}
      onSave={request}
      onClose={box.close}
      panels={panels}
      dialogs={sections.map(({ dialogs }, place) => (
        <Fragment key={place}>{dialogs?.({ confirm, cancel })}</Fragment>
      ))}
    />
  );
}

const panelsOf = <Kind extends TableViewKind>(
  sections: readonly ViewBoxSection<Kind>[],
  page: ViewBoxPage<Kind>,
) =>
  Object.fromEntries(
    boxPanels(sections).map(({ value, sections: held }) => [
      value,
      <div key={value} className="flex flex-col gap-6">
        {held.map(
          (section, place) =>
            sectionShown(section, page) && <Fragment key={place}>{section.panel(page)}</Fragment>,
        )}
      </div>,
    ]),
  );
