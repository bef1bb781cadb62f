import * as v from 'valibot';

/** What the reader may do with each card, by its token. A card that is missing here is not seen. */
export const fieldAccessMapShape = v.record(v.string(), v.string());
export type FieldAccessMap = v.InferOutput<typeof fieldAccessMapShape>;

/** By field id, the choices of a 選項 field that the reader may put on or take off. */
export const optionAccessShape = v.record(v.string(), v.array(v.string()));
export type OptionAccess = v.InferOutput<typeof optionAccessShape>;

type Access = FieldAccessMap | null | undefined;

/** A view or a row without a map shows every card. */
export const seesEntry = (access: Access, token: string): boolean => !access || Object.hasOwn(access, token);

/** A view or a row without a map lets every card be changed. */
export const editsEntry = (access: Access, token: string): boolean =>
  !access || (Object.hasOwn(access, token) && access[token] === 'edit');
