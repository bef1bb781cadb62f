import {
  ViewBox,
  type KindViewBoxProps,
  type ViewBoxExtension,
} from '@velmora/app-shared/table-view/view-box/view-box';
import { withSectionAfter } from '@velmora/hooks/table-view/settings-box/box-section';
import { columnListSection } from './column-list-section';

const DATASET_VIEW_BOX: ViewBoxExtension<'dataset'> = {
  extend: (standard, parts) => withSectionAfter(standard, columnListSection(parts)),
};

/** The settings of one dataset. */
const DatasetViewBox = (props: KindViewBoxProps<'dataset'>) => (
  <ViewBox {...props} kind="dataset" extension={DATASET_VIEW_BOX} />
);

export default DatasetViewBox;
