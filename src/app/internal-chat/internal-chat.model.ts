/** A group in which staff of one customer talk. */
export interface ChatTopic {
  communicationtopicId: number;
  topicName: string;
  /** The newest message; nothing when there is none. */
  maxcommunicationId: number | null;
  lastMessage?: ChatMessage | null;
  /** Messages that the signed-in user has not read. */
  unreadCount?: number;
  topicUsers: ChatTopicMember[];
  /** Kept by the console: something here is unread. */
  alert?: boolean;
}

export interface ChatTopicMember {
  userId: number;
  /** Their name as it is shown. */
  userName: string;
  firstName: string;
  lastName: string;
  /** The last message that this member has read. */
  lastreadcommunicationId: number | null;
  onlinestatus: boolean;
  communicationtopicId: number;
}

export interface ChatMessage {
  communicationId: number;
  communicationtopicId: number;
  userId: number;
  /** The sender's name as it is shown. */
  userName: string;
  message: string;
  /** The stored name of a secure upload. */
  attachment?: string | null;
  /** What its sender called the file. */
  attachmentName?: string | null;
  senderActorId: number;
  customerId: number;
  createdDate: string;
}

/** What a sender gives; the service and the server add the rest. */
export type ChatMessageDraft = Pick<ChatMessage, 'message' | 'senderActorId'> &
  Partial<Pick<ChatMessage, 'attachment' | 'communicationtopicId'>>;
