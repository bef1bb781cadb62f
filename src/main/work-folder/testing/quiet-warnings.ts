import { onTestFinished, vi } from 'vitest';

/** Keeps this test's warnings off the console, and returns the list that collects them. */
export function quietWarnings(): unknown[][] {
  const warnings: unknown[][] = [];
  const warn = vi.spyOn(console, 'warn').mockImplementation((...words) => void warnings.push(words));
  onTestFinished(() => warn.mockRestore());
  return warnings;
}
