/*
 * Reads and saves the personal code of the signed-in person, and holds the wording for it. Both
 * requests share one address and one answer shape, so a save returns the code in the same form as
 * a read.
 */
import * as v from 'valibot';
import { call, endpoint } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';

const path = '/settings/api/personal-code';
/**
 * A code that is null or left out becomes null, so callers have one value to check for.
 */
const answerShape = v.object({ personal_code: v.nullish(v.string(), null) });

export const personalCodeEndpoints = {
  read: endpoint({ method: 'GET', path, answer: answerShape }),
  save: endpoint({
    method: 'PATCH',
    path,
    body: v.object({ personal_code: v.string() }),
    whenLost: 'again',
    answer: answerShape,
  }),
};

export async function readPersonalCode(http: HttpClient): Promise<string | null> {
  return (await call(http, personalCodeEndpoints.read)).personal_code;
}

/** Returns the code as the site has stored it. */
export async function savePersonalCode(http: HttpClient, code: string): Promise<string | null> {
  return (await call(http, personalCodeEndpoints.save, { body: { personal_code: code } })).personal_code;
}

export const PERSONAL_CODE_LABEL = '個人代號';
export const PERSONAL_CODE_RENAMES =
  '改了代號，你的私人工作流每一個工作流工具的名字都會跟著改，勾了它們的 AI Agent 不會掉線。';
export const PERSONAL_CODE_LOAD_FAILED = '載入個人代號失敗';
