/** The place of the formula's box. */
export const FormulaPanel = () => null;
