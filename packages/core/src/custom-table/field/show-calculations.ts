/** The calculations of a 彙總 field that show the linked values. All others are column statistics. */
export const SHOW_CALCULATIONS = {
  show_values: { label: '顯示原始值' },
  show_unique: { label: '顯示不重複值' },
} as const;

export type ShowCalculation = keyof typeof SHOW_CALCULATIONS;

export const isShowCalculation = (calculation: string | null): calculation is ShowCalculation =>
  calculation !== null && Object.hasOwn(SHOW_CALCULATIONS, calculation);
