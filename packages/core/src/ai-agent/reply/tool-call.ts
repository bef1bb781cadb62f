import { isFilledText } from '../../text/is-filled-text';
import { isPlainRecord } from '../../value/is-plain-record';
import { knownValueOf } from '../../value/known-value-of';
import { textOrNull } from '../../text/text-or-null';

/** A call is "asked" while it waits for the person's approval, and "unfinished" if its reply ended first. */
export const TOOL_STATUSES = ['running', 'done', 'failed', 'rejected', 'asked', 'unfinished'] as const;

/** The site may send other words. A call with one of them is shown as "unknown", without a mark. */
export type ToolStatus = (typeof TOOL_STATUSES)[number] | 'unknown';

interface NamedCall {
  name: string;
  /** The tool's title for people. */
  label: string | null;
  /** What the call works on, such as a path, an address or the search words. */
  subject: string | null;
}

export interface ToolCall extends NamedCall {
  position?: number;
  arguments?: string;
}

export interface ToolResult extends NamedCall {
  position: number;
  status: ToolStatus;
  /** Null if the call returned nothing. Undefined if the event does not say. */
  result?: string | null;
}

/** What the site stores of one call. It shortens long texts in the middle, and counts the characters left out. */
export interface ToolCallDetail {
  position: number;
  name: string;
  label: string | null;
  status: ToolStatus;
  arguments: string | null;
  result: string | null;
  arguments_omitted: number;
  result_omitted: number;
}

export function toolCallOf(payload: unknown): ToolCall | null {
  if (!isPlainRecord(payload) || typeof payload.name !== 'string') return null;
  return {
    name: payload.name,
    label: labelOf(payload),
    subject: subjectOf(payload),
    ...(isPosition(payload.position) && { position: payload.position }),
    ...(typeof payload.arguments === 'string' && { arguments: payload.arguments }),
  };
}

export function toolResultOf(payload: unknown): ToolResult | null {
  if (!isPlainRecord(payload)) return null;
  const call = numberedCallOf(payload);
  if (!call) return null;
  const { result } = payload;
  return {
    ...call,
    label: labelOf(payload),
    subject: subjectOf(payload),
    ...((typeof result === 'string' || result === null) && { result }),
  };
}

export function toolCallDetailOf(value: unknown): ToolCallDetail | null {
  if (!isPlainRecord(value)) return null;
  const call = numberedCallOf(value);
  if (!call) return null;
  return {
    ...call,
    label: textOrNull(value.label),
    arguments: textOrNull(value.arguments),
    result: textOrNull(value.result),
    arguments_omitted: countOf(value.arguments_omitted),
    result_omitted: countOf(value.result_omitted),
  };
}

/** The three fields that a result, a detail and a stored part have in common. Null if one is missing or broken. */
export function numberedCallOf(
  fields: Record<string, unknown>,
): { position: number; name: string; status: ToolStatus } | null {
  const { position, name } = fields;
  const status = savedStatusOf(fields.status);
  return isPosition(position) && typeof name === 'string' && status ? { position, name, status } : null;
}

export function savedStatusOf(value: unknown): ToolStatus | null {
  return knownValueOf(value, TOOL_STATUSES) ?? (isFilledText(value) ? 'unknown' : null);
}

/** The calls of one reply are numbered from 1. */
export function isPosition(value: unknown): value is number {
  return typeof value === 'number' && Number.isSafeInteger(value) && value >= 1;
}

const labelOf = ({ label }: Record<string, unknown>) => (isFilledText(label) ? label : null);
const subjectOf = ({ subject }: Record<string, unknown>) => (isFilledText(subject) ? subject : null);
const countOf = (value: unknown) => (isPosition(value) ? value : 0);
