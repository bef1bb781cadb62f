/*
 * Puts the whole permission form of an item together: owner, place, an optional extra field, then
 * the Grant List. One draft feeds all these parts, so a change made in one is visible to the
 * others on the next render.
 */
import type { ReactNode } from 'react';
import type { CandidateStatus } from '@velmora/core/permission/permission-draft';
import {
  CANDIDATES_READ_FAILED,
  OWNER_FIELD_LABEL,
  PERMISSION_LOADING,
  PLACE_FIELD_LABEL,
} from '@velmora/core/permission/permission-words';
import type { PermissionDraftState } from '@velmora/hooks/permission/permission-draft-store';
import { GrantListPanel, type GrantListPanelProps } from './grant-list-panel';
import { OwnerField } from './owner-field';
import { ProjectBelongsField } from './project-belongs-field';

/**
 * These four props belong to the Grant List and pass through untouched.
 */
export interface PermissionPanelProps extends Pick<
  GrantListPanelProps,
  'emptyNote' | 'takesPeople' | 'followedList' | 'rowNote'
> {
  draft: PermissionDraftState;
  placeNote?: string;
  /** An additional field between 專案 and 權限管理. */
  afterPlace?: ReactNode;
}

/** The complete 權限 of one item. The caller provides all texts that name its kind. */
export function PermissionPanel({ placeNote, afterPlace, ...list }: PermissionPanelProps) {
  // `placeNote` and `afterPlace` are taken out because the list panel does not use them itself.
  // `draft` stays in `list`, since both the list and the fields above it need it.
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

/**
 * Statuses without an entry give undefined, so the owner field then gets no line about unread
 * candidates.
 */
const UNREAD_LINES: Partial<Record<CandidateStatus, string>> = {
  loading: PERMISSION_LOADING,
  failed: CANDIDATES_READ_FAILED,
};

/**
 * Takes the draft as a whole, so that both fields read and change the same state.
 */
export function OwnerPlaceFields({ draft, placeNote }: { draft: PermissionDraftState; placeNote?: string }) {
  return (
    <>
      <OwnerField
        label={OWNER_FIELD_LABEL}
        owner={draft.owner}
        memberKind={draft.memberKind}
        people={draft.people}
        unreadLine={UNREAD_LINES[draft.candidateStatus]}
        mayChange={draft.mayChangeOwner}
        findPerson={draft.findPerson}
        onPick={draft.pickOwner}
      />
      <ProjectBelongsField
        label={PLACE_FIELD_LABEL}
        place={draft.place}
        places={draft.places}
        mayChange={draft.mayChangePlace}
        note={placeNote}
        onPick={draft.pickPlace}
      />
    </>
  );
}
