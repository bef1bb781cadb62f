/*
 * Reads and saves one setting: which branch a new coding conversation works on. Both requests go
 * to the same path and return the same shape, which codingSettingsOf turns from the site's
 * snake_case into CodingSettings. The picklist branchChoice is the single source for the type, the
 * request check and the isBranchChoice guard.
 */
import * as v from 'valibot';
import { call, endpoint } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';

/**
 * A new choice must be added here and also to BRANCH_CHOICE_OPTIONS; the type does not force that
 * list to be complete.
 */
const branchChoice = v.picklist(['same', 'new_branch']);

export type BranchChoice = v.InferOutput<typeof branchChoice>;

export interface CodingSettings {
  branchChoice: BranchChoice;
}

const path = '/settings/api/coding';
const settingsShape = v.object({ branch_choice: branchChoice });
const answerShape = v.object({ data: settingsShape });

export const codingSettingsEndpoints = {
  read: endpoint({ method: 'GET', path, answer: answerShape }),
  save: endpoint({ method: 'PATCH', path, body: settingsShape, whenLost: 'again', answer: answerShape }),
};

export async function readCodingSettings(http: HttpClient): Promise<CodingSettings> {
  return codingSettingsOf(await call(http, codingSettingsEndpoints.read));
}

export async function saveBranchChoice(http: HttpClient, choice: BranchChoice): Promise<CodingSettings> {
  return codingSettingsOf(
    await call(http, codingSettingsEndpoints.save, { body: { branch_choice: choice } }),
  );
}

/**
 * Narrows an untyped value, such as one from a form control, before it is given to
 * saveBranchChoice.
 */
export const isBranchChoice = (value: unknown): value is BranchChoice => v.is(branchChoice, value);

export const BRANCH_CHOICE_LABEL = '新對話的分支';
export const BRANCH_CHOICE_OPTIONS: readonly { value: BranchChoice; label: string }[] = [
  { value: 'same', label: '使用同一個分支' },
  { value: 'new_branch', label: '從預設分支建立新分支' },
];
export const BRANCH_CHOICE_NOTE =
  '這個設定只用在本機環境。從預設分支建立新分支時，每一段新的程式開發對話會在第一個子任務開始前，從儲存庫的預設分支建立自己的分支，並切換過去；雲端環境的每一段對話一律這樣做。已經開始的對話不受影響。';
export const CODING_SETTINGS_LOAD_FAILED = '無法讀取程式開發的設定，請重新整理再試一次。';

/**
 * A const below its callers works because they run only after the module has loaded.
 */
const codingSettingsOf = ({ data }: v.InferOutput<typeof answerShape>): CodingSettings => ({
  branchChoice: data.branch_choice,
});
