import { freezeChange } from '@velmora/core/dataset/columns/column-freeze';
import { columnOrderAfterMove, type ColumnDrop } from '@velmora/core/dataset/columns/column-order';
import type { ColumnSettingSave } from '@velmora/core/dataset/columns/column-settings';
import { wrapChange } from '@velmora/core/dataset/columns/column-wrap';
import { columnTokenById } from '@velmora/core/dataset/columns/grid-column';
import type { ColumnStatistic } from '@velmora/core/dataset/statistics/column-statistics';
import { statisticChange } from '@velmora/core/dataset/statistics/statistic-picks';
import type { PickedDatasetView } from '../page/picked-view';
import type { ColumnSave } from './column-save';

export interface ColumnSettingsParts {
  columnSave: ColumnSave;
  picked(): PickedDatasetView;
  /** Reads the figures under the columns again. */
  refreshFigures(): void;
}

/**
 * The changes that a person makes by dragging a column or in its menu. They are saved in the view and apply to
 * everybody. Does nothing if the person may not change the view, or if nothing would change.
 */
export interface ColumnSettings {
  /** Moves a column before or after another one. Columns are identified by their ids. */
  move(columnId: string, drop: ColumnDrop): void;
  freeze(columnId: string, on: boolean): void;
  wrap(columnId: string, on: boolean): void;
  setStatistic(columnId: string, kind: ColumnStatistic | null): void;
}

export function createColumnSettings(parts: ColumnSettingsParts): ColumnSettings {
  const { columnSave, picked, refreshFigures } = parts;

  const save = async (settingOf: (shown: PickedDatasetView) => ColumnSettingSave | null) => {
    const shown = picked();
    const setting = shown.view?.can_edit ? settingOf(shown) : null;
    return setting !== null && (await columnSave.save(setting));
  };

  return {
    move: (columnId, drop) =>
      void save(({ view, table, columns }) => {
        const tokenOf = (id: string) => columnTokenById(columns, id);
        const moved = tokenOf(columnId);
        const target = tokenOf('before' in drop ? drop.before : drop.after);
        if (!view || !table || !moved || !target) return null;
        const place = 'before' in drop ? { before: target } : { after: target };
        const order = columnOrderAfterMove(table, view, moved, place);
        return order && { change: { column_order: order } };
      }),
    freeze: (columnId, on) => void save(({ columns }) => freezeChange(columns, columnId, on)),
    wrap: (columnId, on) => void save(({ view, columns }) => view && wrapChange(view, columns, columnId, on)),

    setStatistic(columnId, kind) {
      const shownId = picked().view?.id;
      void save(({ view, columns }) => view && statisticChange(view, columns, columnId, kind)).then(
        (isSaved) => {
          if (isSaved && picked().view?.id === shownId) refreshFigures();
        },
      );
    },
  };
}
