import type { PermissionDraftState } from '@velmora/hooks/permission/permission-draft-store';
import type { ReactNode } from 'react';
import { GrantListPanel, type GrantListPanelProps } from './grant-list-panel';
import { OwnerPlaceFields } from './owner-place-fields';

export interface PermissionPanelProps extends Pick<
  GrantListPanelProps,
  'emptyNote' | 'takesPeople' | 'heldList' | 'rowNote'
> {
  draft: PermissionDraftState;
  placeNote?: string;
  /** An additional field between 專案 and 權限管理. */
  afterPlace?: ReactNode;
}

/** The complete 權限 of one item. The caller provides all texts that name its kind. */
export function PermissionPanel({ placeNote, afterPlace, ...list }: PermissionPanelProps) {
  return (
    <div data-test="permission-panel" className="flex flex-col gap-3">
      <GrantListPanel
        {...list}
        beforeList={
          <>
            <OwnerPlaceFields draft={list.draft} placeNote={placeNote} />
            {afterPlace}
          </>
        }
      />
    </div>
  );
}
