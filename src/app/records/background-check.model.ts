export const BackgroundCheckStatus = {
  notSubmitted: 1,
  processing: 2,
  accepted: 3,
  rejected: 4,
  cancelled: 5,
} as const;

/** The application of one person for a background check by the screening agency. */
export interface BackgroundCheck {
  backgroundcheckId: number;
  backgroundcheckgroupId: number;
  /** The stay from which the check was started. */
  customerguestinstanceId: number;
  backgroundcheckstatusId: number;
  backgroundCheckStatusName: string;
  firstName: string;
  lastName: string;
  email: string;
  createdDate: string;
  lastModifiedDate: string;
}

/** The combined status of all applications of one group, for example of a family. */
export interface BackgroundCheckOverallStatus {
  accepted: boolean;
  notSubmitted: boolean;
  notSubmittedCount: number;
  waiting: boolean;
  waitingCount: number;
  rejected: boolean;
  rejectedCount: number;
}
