/*
 * Lists the skills that can be ticked for an agent, with notes for rows that have a problem. The
 * choices arrive as a read, which is turned into rows while its loading or failed state is kept,
 * so the rows and the status line below them come from the same value. The picker is controlled: a
 * click makes a new list of ids for onChange, and the tick appears when the parent passes that
 * list back.
 */
import {
  NO_SKILL_GRANTED,
  SKILL_PANE_NOTE,
  SKILL_PANE_TITLE,
  skillKeyTakenNote,
  skillPickerRows,
  skillProjectTag,
  withSkillToggled,
  type AgentSkillChoices,
  type SkillPickerRow,
} from '@velmora/core/ai-agent/settings/agents/skill-picks';
import { mapRead, rowsOf, type Read } from '@velmora/core/async/read';
import { CheckRow } from '@velmora/ui/form/choices/check-row';
import { StatusText } from '@velmora/ui/form/status-text';
import { Pill } from '@velmora/ui/status/pill';
import { ReadLine } from '@velmora/ui/status/read-line';
import { FormPaneNote, FormPaneTitle } from '@velmora/ui/tabs/form-rail';

export interface SkillPickerProps {
  ticked: readonly string[];
  choices: Read<AgentSkillChoices>;
  readonly: boolean;
  /**
   * Gets the complete new list and not the one id that was clicked.
   */
  onChange: (ids: readonly string[]) => void;
}

export function SkillPicker({ ticked, choices, readonly, onChange }: SkillPickerProps) {
  // The ticked ids and readonly go into the rows, so that each row already knows whether it is
  // ticked or locked.
  const read = mapRead(choices, (known) => skillPickerRows(known, ticked, readonly));
  const toggle = (row: SkillPickerRow) => {
    const next = withSkillToggled(ticked, row);
    // An unchanged list is recognised by identity, not by content. The same array returned by
    // withSkillToggled means that nothing was toggled, and then no edit is reported.
    if (next !== ticked) onChange(next);
  };

  return (
    <div className="space-y-4">
      <div className="space-y-1">
        <FormPaneTitle>{SKILL_PANE_TITLE}</FormPaneTitle>
        <FormPaneNote data-test="skill-picker-note">{SKILL_PANE_NOTE}</FormPaneNote>
      </div>
      <div data-test="skill-picker" className="space-y-1">
        {rowsOf(read).map((row) => (
          <SkillRow key={row.id} row={row} onToggle={() => toggle(row)} />
        ))}
        <ReadLine
          read={read}
          none={NO_SKILL_GRANTED}
          data-test="skill-picker-empty"
          failedTest="skill-picker-error"
        />
      </div>
    </div>
  );
}

/** Aligned with the label, after the checkbox. */
const UNDER_WORDS_CLASS = 'pb-1 pl-8.5';

/**
 * The two notes are outside CheckRow, so they are not faded with it. They are independent, and a
 * row can show both.
 */
function SkillRow({ row, onToggle }: { row: SkillPickerRow; onToggle: () => void }) {
  // A reason fades the row and is also the text of the note below it. It does not disable the
  // checkbox; only row.locked does that.
  const faded = row.reason !== null;
  return (
    <div data-test="skill-picker-row" data-test-skill-row={row.id} className="-mx-2">
      <CheckRow
        checked={row.ticked}
        disabled={row.locked}
        onCheckedChange={onToggle}
        boxData={{ 'data-test-skill': row.id }}
        data-test-faded={faded || undefined}
        className={faded ? 'opacity-60' : undefined}
      >
        <span className="flex items-center gap-1.5">
          <span data-test="skill-picker-key" className="min-w-0 font-mono">
            /{row.key}
          </span>
          <Pill data-test="skill-picker-project" className="max-w-1/2 truncate">
            {skillProjectTag(row)}
          </Pill>
        </span>
        <span data-test="skill-picker-label" className={faded ? 'block text-xs' : 'block text-xs text-muted'}>
          {row.label}
        </span>
      </CheckRow>
      {faded && (
        <StatusText tone="warning" size="xs" data-test-skill-note={row.id} className={UNDER_WORDS_CLASS}>
          {row.reason}
        </StatusText>
      )}
      {row.keyTaken && (
        <StatusText size="xs" data-test-skill-taken={row.id} className={UNDER_WORDS_CLASS}>
          {skillKeyTakenNote(row.key)}
        </StatusText>
      )}
    </div>
  );
}
