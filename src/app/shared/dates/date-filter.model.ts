/** One date condition of a filter. Each day is an ISO 8601 text for 00:00 UTC of that day. */
export interface DateFilterOption {
  dateType: 'before' | 'after' | 'between' | 'equals' | null;
  /** For all types except "between". */
  date: string | null;
  dateStart: string | null;
  dateEnd: string | null;
}
