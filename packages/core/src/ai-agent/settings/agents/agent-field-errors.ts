import { firstFieldError, sortFieldMessages } from '../../../http/failure-lines';
import { HttpError } from '../../../http/http-client';
import { failureOf } from '../../../http/request-failures';
import { AI_MODEL_KEY_ROWS, type KeySlotColumn } from '../models/model-picks';
import type { AgentDraft } from './agent-draft';

/** The fields of the pane 基本, by their names in the request. */
const BASIC_FIELDS = {
  name: 'name',
  description: 'description',
  instructions: 'instructions',
  response_style: 'responseStyle',
  starter_prompts: 'starterPrompts',
  allows_conversation: 'allowsConversation',
  allows_specialist: 'allowsSpecialist',
  allows_coding: 'allowsCoding',
  task_point_budget: 'taskPointBudget',
} as const;

const MODEL_FIELDS = ['models' as const, ...AI_MODEL_KEY_ROWS.map(({ column }) => column)];

const FIELD_OF_KEY = new Map<string, AgentField>([
  ...Object.entries(BASIC_FIELDS),
  ...MODEL_FIELDS.map((field) => [field, field] as const),
]);

/** A field that can show an error under its control. */
export type AgentField = (typeof BASIC_FIELDS)[keyof typeof BASIC_FIELDS] | 'models' | KeySlotColumn;
export type AgentFieldErrors = Readonly<Partial<Record<AgentField, string>>>;

export interface AgentRefusal {
  fieldErrors: AgentFieldErrors;
  /** The error that belongs to no field. Empty if every error is shown under its field. */
  errorAbovePanes: string;
}

/**
 * The browser validates only the fields of the open pane, so a save checks the required fields of every pane itself. It
 * throws an error like that of the site.
 */
export function refuseMissingFields({ name, instructions }: Pick<AgentDraft, 'name' | 'instructions'>): void {
  const errors = {
    ...(name.trim() === '' && { name: ['請填寫名稱。'] }),
    ...(instructions.trim() === '' && { instructions: ['請填寫指示。'] }),
  };
  if (Object.keys(errors).length > 0) throw new HttpError(422, 'Required fields are missing', { errors });
}

/** Assigns the site's errors to their fields. `line` is the message for the failure as a whole. */
export function agentSaveFailureOf(error: unknown, line: string): AgentRefusal {
  const failure = failureOf(error);
  const errors = failure?.status === 422 ? failure.body?.errors : null;
  const { fields, rest } = sortFieldMessages(errors, (key) => FIELD_OF_KEY.get(key));
  const errorAbovePanes = firstFieldError(rest) ?? (agentPaneOfErrors(fields) ? '' : line);
  return { fieldErrors: fields, errorAbovePanes };
}

export function agentPaneOfErrors(errors: AgentFieldErrors): 'basic' | 'model' | null {
  if (Object.values(BASIC_FIELDS).some((field) => errors[field])) return 'basic';
  return MODEL_FIELDS.some((field) => errors[field]) ? 'model' : null;
}
