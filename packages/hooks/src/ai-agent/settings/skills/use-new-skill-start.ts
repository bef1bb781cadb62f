/*
 * Keeps the chosen template card and, on `next`, reads that template and hands it to the caller.
 * `pick` and `next` use one gate, so a read that was overtaken can change neither the state nor
 * the form.
 */
import {
  readSharedSkillTemplate,
  type SkillTemplateStart,
} from '@velmora/core/ai-agent/settings/skills/skill-requests';
import { SKILL_TEMPLATE_READ_FAILED } from '@velmora/core/ai-agent/settings/skills/skill-words';
import { serverMessage } from '@velmora/core/http/failure-lines';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { useState } from 'react';
import { useHttpClient } from '../../../http/http-client-context';
import { useIsMounted } from '../../../shared/use-is-mounted';

export interface NewSkillStartReports {
  onStart: (start: SkillTemplateStart) => void;
  onBlank: () => void;
}

/** The choice of a template in 新增技能. `pickedId` is null while the card for an empty skill is selected. */
export function useNewSkillStart({ onStart, onBlank }: NewSkillStartReports) {
  const http = useHttpClient();
  const isMounted = useIsMounted();
  // The function is passed, not called, so React creates one gate and keeps it over all renders.
  const [reads] = useState(createLatestGate);
  const [pickedId, setPickedId] = useState<string | null>(null);
  const [reading, setReading] = useState(false);
  const [error, setError] = useState('');

  /** A template that is still being read no longer matters when another one is picked. */
  function pick(id: string | null): void {
    // This makes the read under way outdated. Its `finally` then leaves `reading` alone, so the
    // flag has to be cleared here.
    reads.begin();
    setReading(false);
    setPickedId(id);
    setError('');
  }

  async function next(): Promise<void> {
    if (reading) return;
    if (pickedId === null) return onBlank();
    const isNewest = reads.begin();
    setReading(true);
    setError('');
    try {
      const start = await readSharedSkillTemplate(http, pickedId);
      // A closed dialog must not start a form, even if its read is still the newest.
      if (isMounted() && isNewest()) onStart(start);
    } catch (failure) {
      if (isNewest()) setError(serverMessage(failure, SKILL_TEMPLATE_READ_FAILED));
    } finally {
      if (isNewest()) setReading(false);
    }
  }

  return { pickedId, pick, pickBlank: () => pick(null), next, reading, error };
}
