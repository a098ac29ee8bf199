import type { Data } from '../../kit/data.ts';
import type { ReplyKind } from './reply.ts';

/** One server operation with its arguments, not yet sent. Screens hand it to `Ask`, which sends it. */
export interface Call<Reply = any> {
  readonly operation: string;
  readonly reply: ReplyKind;
  /** Sending it twice does no harm. */
  readonly repeats?: boolean;
  /** Builds the request from the session as it is now, posts it and answers the server's reply as it came. */
  send(more?: Data): Promise<Reply>;
}
