/** A group of the staff chat. */
export interface ChatTopic {
  communicationtopicId: number;
  topicName: string;
  /** The id of the newest message. Null if there is none. */
  maxcommunicationId: number | null;
  lastMessage?: ChatMessage | null;
  /** The number of messages that the user has not read. */
  unreadCount?: number;
  topicUsers: ChatTopicMember[];
  /** Whether there are unread messages. The console sets this field. */
  alert?: boolean;
}

export interface ChatTopicMember {
  userId: number;
  /** The member's name, as it is shown. */
  userName: string;
  firstName: string;
  lastName: string;
  /** The id of the last message that this member has read. */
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
  /** The name of a securely uploaded file on the server. */
  attachment?: string | null;
  /** The original name of the file. */
  attachmentName?: string | null;
  senderActorId: number;
  customerId: number;
  createdDate: string;
}

/** The fields of a new message. The service and the server add the others. */
export type ChatMessageDraft = Pick<ChatMessage, 'message' | 'senderActorId'> &
  Partial<Pick<ChatMessage, 'attachment' | 'communicationtopicId'>>;
