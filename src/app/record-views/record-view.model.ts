import { parsedList } from '../core/stored-values.model.ts';

/** A saved list of stays, with its own filter and columns. */
export interface RecordView {
  customerrecordviewId: number;
  recordViewName: string;
  active: number;
  /** 1 if the view shows only records of the signed-in user's company. */
  onlycompanyrecords: number;
  /** JSON text of a `RecordViewStatus` list. */
  lnkstatusflag?: string | null;
  /** Ids, separated by commas: the label groups and labels that the view hides, and the users who may use it. */
  lnktaggroupids?: string | null;
  lnktagids?: string | null;
  lnkuserids?: string | null;
  /** The number of stays in the view that need attention. Undefined until it has been loaded. */
  alertCount?: number;
}

export interface RecordViewStatus {
  statusflag: number | string;
  /** 1 if the view can show stays with this status. */
  statuses: number;
  /** 1 if the view shows this status while no other filter is chosen. */
  defaultstatus: number;
  /** 1 if stays that are created in this view get this status. */
  initialstatus: number;
}

/** A record view as a save request sends it. */
export interface RecordViewDraft {
  customerrecordviewId?: number;
  recordViewName: string;
  statusFlag: number[];
  defaultstatusFlag: number[];
  initialstatusFlag: number | null;
  tagGroupId: number[];
  tagId: number[];
  userIds: number[];
  onlycompanyrecords: boolean;
  /** The server returns this value as `active`. */
  status: boolean;
}

/** A status of stays. `defaultstatus` is set only if the statuses of a certain view were requested. */
export interface CustomerStatus {
  statusflag: number;
  statusFlagDesc: string;
  defaultstatus?: number;
}

export interface RecordViewLabels {
  tags: { tagId: number; tagName: string; moduleId: string }[];
  tagGroups: { tagGroupId: number; tagGroupName: string }[];
}

/** The status ids of a view: available, listed by default, and given to a new stay. */
export function viewStatuses({ lnkstatusflag }: Pick<RecordView, 'lnkstatusflag'>) {
  const entries = parsedList<RecordViewStatus>(lnkstatusflag);
  const idsWith = (flag: 'statuses' | 'defaultstatus' | 'initialstatus') =>
    entries.filter((entry) => Number(entry[flag]) === 1).map(({ statusflag }) => parseInt(String(statusflag), 10));
  const [available, byDefault] = [idsWith('statuses'), idsWith('defaultstatus')];
  return {
    available,
    byDefault,
    /** A view can list a status by default that its filter doesn't offer. */
    all: [...new Set([...byDefault, ...available])],
    initial: idsWith('initialstatus')[0] as number | undefined,
  };
}
