/**
 * 新增資料集. Null as long as no view can be made here, and its buttons are left out. While one is being made,
 * `openBoxes` of the stores says so.
 */
export const useNewView = (): (() => void) | null => null;
