export const BackgroundCheckStatus = {
  notSubmitted: 1,
  processing: 2,
  accepted: 3,
  rejected: 4,
  cancelled: 5,
} as const;

/** One person's application with the screening agency. */
export interface BackgroundCheck {
  backgroundcheckId: number;
  backgroundcheckgroupId: number;
  /** The stay that it was started from. */
  customerguestinstanceId: number;
  backgroundcheckstatusId: number;
  backgroundCheckStatusName: string;
  firstName: string;
  lastName: string;
  email: string;
  createdDate: string;
  lastModifiedDate: string;
}

/** How the applications of one group stand. */
export interface BackgroundCheckOverallStatus {
  accepted: boolean;
  notSubmitted: boolean;
  notSubmittedCount: number;
  waiting: boolean;
  waitingCount: number;
  rejected: boolean;
  rejectedCount: number;
}
