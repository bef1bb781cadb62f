/*
 * Fetches the making dialogs by dynamic import, wanted while a step other than `none` is on, and
 * draws nothing before they arrive.
 */
import { useLatePart } from '@velmora/shell/frame/use-late-part';
import type { DatasetMaking } from './use-dataset-making';

const loadBoxes = () => import('./dataset-view-making');

/** The boxes of 新增資料集. */
export function DatasetViewMakingHost({ making, flow }: DatasetMaking) {
  const late = useLatePart(loadBoxes, making.step.kind !== 'none', making.close);
  return late && <late.DatasetViewMaking making={making} flow={flow} />;
}
