import { ChatDatabase } from './chatDatabase.ts';
import { Groups } from './groups.ts';
import { Messages } from './messages.ts';
import { Sessions } from './sessions.ts';

/** The user's conversations with the agent, in one file. */
export class ChatStore {
  readonly sessions: Sessions;
  readonly messages: Messages;
  readonly groups: Groups;

  /** For the end of the host. */
  readonly close: () => void;

  constructor(file: string) {
    const database = new ChatDatabase(file);
    this.close = () => database.close();
    this.sessions = new Sessions(database);
    this.messages = new Messages(database);
    this.groups = new Groups(database);
  }
}
