/** One date condition of a filter. A day is the ISO 8601 text of its 00:00 UTC. */
export interface DateFilterOption {
  dateType: 'before' | 'after' | 'between' | 'equals' | null;
  /** Of every kind but "between". */
  date: string | null;
  dateStart: string | null;
  dateEnd: string | null;
}
