/*
 * Draws the shared making dialogs with the kind fixed to `dataset`, handing on the props it gets.
 */
import { ViewMaking } from '@velmora/app-shared/table-view/making/view-making';
import type { NewView } from '@velmora/app-shared/table-view/use-view-page';

/** The dialogs of 新增資料集. */
const DatasetViewMaking = (newView: NewView<'dataset'>) => <ViewMaking {...newView} kind="dataset" />;

export default DatasetViewMaking;
