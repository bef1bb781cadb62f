/*
 * Draws one role as a card that unfolds to its name and capabilities. `useRoleCard` holds the
 * fold, the drafts and the save state, and works out in `shown` what the card may display. Edits
 * go into the drafts, which are saved without a save button, so the footer only reports progress
 * or failure. Deleting is left to the parent through `onDelete`.
 */
import { useRefusalToast } from '@velmora/app-shared/toast/use-refusal-toast';
import { cn } from '@velmora/core/look/cn';
import { isNewRoleCard } from '@velmora/core/settings/project/roles/role-cards';
import type { CapabilityItem, ProjectRole } from '@velmora/core/settings/project/roles/role-requests';
import { type RoleCardInput, useRoleCard } from '@velmora/hooks/settings/project/roles/use-role-card';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { Pill } from '@velmora/ui/status/pill';
import { useId } from 'react';
import { CapabilityChecks } from './capability-checks';

const NAME_LENGTH = 50;

/**
 * The two omitted inputs are supplied by the card itself: the size comes from the catalog, so 12
 * items give 12, and late refusals go to a toast.
 */
export interface RoleCardProps extends Omit<RoleCardInput, 'catalogSize' | 'onRefusedLate'> {
  /** A role without an id is new. The site creates it once it has a name. */
  role: ProjectRole;
  catalog: CapabilityItem[];
  /**
   * Called on the click, while `removing` disables the button during a removal.
   */
  onDelete(): void;
}

/** A foldable card for one role. Changes are saved automatically. */
export function RoleCard({ catalog, onDelete, ...input }: RoleCardProps) {
  // `input` keeps all props except `catalog` and `onDelete`, and is passed on to the hook whole.
  const { role, canManage } = input;
  // `drafts.compose` tells the hook when an input method is composing, so that half-entered
  // characters can be told from a finished name.
  const { fold, drafts, shown, saveState } = useRoleCard({
    ...input,
    catalogSize: catalog.length,
    onRefusedLate: useRefusalToast(),
  });
  const nameId = useId();
  // The body exists only while the card is open, so `aria-controls` is left out when it is folded
  // and never points to a missing element.
  const bodyId = useId();

  // The owner role gets a 內建 mark and no name box. `canManage` governs the name and
  // `shown.readOnly` the capabilities; a read-only card also has no footer, and so neither save
  // state nor delete button.
  return (
    <section aria-label={shown.title} className="rounded-lg border border-line bg-surface-2">
      <button
        type="button"
        aria-expanded={fold.open}
        aria-controls={fold.open ? bodyId : undefined}
        onClick={fold.toggle}
        className={cn(
          'flex w-full cursor-pointer items-center gap-2 rounded-lg px-3 py-2.5 text-left transition-colors hover:bg-surface-hover',
          fold.open && 'rounded-b-none',
        )}
      >
        <Icon name={fold.open ? 'chevronDown' : 'chevronRight'} className="text-muted" />
        <span className="min-w-0 truncate font-semibold">{shown.title}</span>
        {role.is_owner_role && <Pill>內建</Pill>}
        <span className="ml-auto shrink-0 pl-2 text-xs text-muted">{shown.counts}</span>
      </button>
      {fold.open && (
        <div id={bodyId} className="space-y-5 border-t border-line p-4">
          {!role.is_owner_role && (
            <Label label="角色名稱" htmlFor={nameId}>
              <TextInput
                id={nameId}
                autoFocus={isNewRoleCard(role)}
                maxLength={NAME_LENGTH}
                placeholder="例如：編輯"
                disabled={!canManage}
                value={drafts.name}
                onChange={(name) => drafts.editName(String(name))}
                onCompositionStart={() => drafts.compose(true)}
                onCompositionEnd={() => drafts.compose(false)}
              />
            </Label>
          )}
          <CapabilityChecks
            catalog={catalog}
            held={drafts.capabilities}
            disabled={shown.readOnly}
            onChange={drafts.editCapabilities}
          />
          {!shown.readOnly && (
            <div className="flex min-h-7 items-center justify-between gap-4">
              <div role="status">
                {saveState === 'saving' && <StatusText size="xs">儲存中…</StatusText>}
                {saveState === 'error' && (
                  <StatusText size="xs" tone="error">
                    沒有存成功，改一下再試。
                  </StatusText>
                )}
              </div>
              {shown.mayDelete && (
                <Button variant="danger-link" disabled={input.removing} onClick={onDelete}>
                  刪除角色
                </Button>
              )}
            </div>
          )}
        </div>
      )}
    </section>
  );
}
