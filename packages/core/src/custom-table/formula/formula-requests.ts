/*
 * Sends the two formula requests through the shared `call`, with method, path and shapes taken
 * from `formulaEndpoints`. Only the check has a body.
 */
import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import {
  formulaEndpoints,
  type FormulaCheckAnswer,
  type FormulaCheckBody,
  type FormulaFunctions,
} from './formula-endpoints';

export const readFormulaFunctions = (http: HttpClient): Promise<FormulaFunctions> =>
  call(http, formulaEndpoints.functions);

/** Lets the site check a formula and calculate an example. */
export const checkFormula = (http: HttpClient, body: FormulaCheckBody): Promise<FormulaCheckAnswer> =>
  call(http, formulaEndpoints.check, { body });
