import { parsedList } from '../core/stored-values.model.ts';

/** A named list view of stays, as the customer arranged it. */
export interface RecordView {
  customerrecordviewId: number;
  recordViewName: string;
  active: number;
  /** 1: the lists hold only records of the signed-in user's company. */
  onlycompanyrecords: number;
  /** JSON text of a `RecordViewStatus` list. */
  lnkstatusflag?: string | null;
  /** Comma-separated ids: label groups and labels that the view leaves out, users who may use it. */
  lnktaggroupids?: string | null;
  lnktagids?: string | null;
  lnkuserids?: string | null;
  /** How many stays of the view need attention; absent until counted. */
  alertCount?: number;
}

export interface RecordViewStatus {
  statusflag: number | string;
  /** 1: stays of this status are available in the view. */
  statuses: number;
  /** 1: listed when the filter names no status. */
  defaultstatus: number;
  /** 1: given to a stay that is created in the view. */
  initialstatus: number;
}

/** What saving a view sends. */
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
  /** Comes back as `active`. */
  status: boolean;
}

/** A stay status; `defaultstatus` is there when it was asked for one view. */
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
    /** What a view lists by default needn't be on offer in its filter. */
    all: [...new Set([...byDefault, ...available])],
    initial: idsWith('initialstatus')[0] as number | undefined,
  };
}
