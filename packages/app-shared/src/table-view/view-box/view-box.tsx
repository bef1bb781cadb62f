import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { viewSettingPath } from '@velmora/core/table-view/view-setting-path';
import { unfilledTabLine } from '@velmora/core/table-view/view-words';
import { useLateRefusal } from '@velmora/hooks/form/use-late-refusal';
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

/** The additions of one kind of view to its settings. Read only once, when the dialog opens. */
export interface ViewBoxExtension<Kind extends TableViewKind> {
  /** Additional settings in 基本設定. */
  picks?(context: ViewPicksContext<Kind>): ViewPicks;
  /** Returns the sections of the dialog. They replace the standard ones. */
  extend?(
    standard: readonly ViewBoxSection<Kind>[],
    parts: ViewBoxParts<Kind>,
  ): readonly ViewBoxSection<Kind>[];
}

export interface ViewBoxProps<Kind extends TableViewKind> extends ViewBoxCallbacks<Kind> {
  kind: Kind;
  /** The view as it is in the page's list now. Null for a new view, which is created by 儲存. */
  view: TableView<Kind> | null;
  /** The view's Source Table as it is in the page's list now. */
  table: CustomTable;
  /** The tab in the page's address. */
  openTab?: string | null;
  extension?: ViewBoxExtension<Kind>;
  /** The number of imports into the table that have ended since the page was opened. */
  importsFinished?: number;
}

/** The props of the settings of one kind of view. */
export type KindViewBoxProps<Kind extends TableViewKind> = Omit<ViewBoxProps<Kind>, 'kind' | 'extension'>;

/**
 * The settings of a view of any kind. Use the view's id as its key, or the table's id for a new view, because its state
 * belongs to one view.
 */
export function ViewBox<Kind extends TableViewKind>(props: ViewBoxProps<Kind>) {
  const { view, table, importsFinished = 0, extension } = props;
  const tell = useRefusalToast();
  const { basis, sections, box } = useViewBoxOpening<Kind>({
    ...props,
    tell,
    picks: extension?.picks,
    sections: (parts) => {
      const standard = standardViewSections(parts);
      return extension?.extend?.(standard, parts) ?? standard;
    },
  });
  const { dirty, deleting: _, ...answers } = useViewBoxState(box, basis);
  const name = view?.name ?? basis.word;
  useLateBoxRefusal(box.save, name, tell);
  useLateRefusal({
    form: basis.removal,
    isSending: ({ deleting }) => deleting,
    refusalOf: ({ error }) => error,
    nameOf: () => name,
    tell,
  });
  // 儲存 is disabled while something is missing. The message may be on another tab than the open one, so all of them are
  // followed.
  const [stores] = useState(() => [...boxStores(box.save, box.parts), basis.tab]);
  const unfilled = useValueFromStores(stores, () => {
    const missing = sections.find(({ part }) => part?.incomplete?.())?.tab;
    return missing && missing.value !== basis.tab.getState().tab ? unfilledTabLine(missing.label) : '';
  });
  // The elements stay the same while the view and the table do, so that opening another tab does not render all of them
  // again.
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
