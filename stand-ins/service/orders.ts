import type { Archive } from './archive';
import type { AccessTokens } from './account';
import type { NetworkMaterial } from './records';
import type { SignIn } from './signIn';

/** What the next calls meet. */
export interface Trouble {
  /** The path of the calls that it is for; all without one. */
  path?: string;
  /** Milliseconds before the answer. */
  delay?: number;
  /** The HTTP status. */
  status?: number;
  /** The whole body, sent as it is when it is a text: as a page when it begins like one. */
  body?: unknown;
  /** Breaks the connection off. */
  away?: boolean;
  /** How many calls, 1 unless given; 0 means until `heal`. */
  times?: number;
}

/** What a test can make happen; each member is an order of its own. */
export interface ServiceOrder {
  trouble?: Trouble;
  heal?: true;
  expireTokens?: true;
  /** A phone scans the newest code. */
  scan?: { userId?: string };
  /** Says something on the login socket of the newest code. */
  say?: object;
  /** A close code; 0 breaks off. */
  closeSockets?: number;
  review?: { id: string; status: number; rejectReason?: number };
  /** Into the network library: broken and endless ones come only this way. */
  publish?: Partial<NetworkMaterial>;
}

export interface LoggedCall {
  method: string;
  path: string;
  headers: Record<string, unknown>;
  /** A form's parts as "name" or "name: value". */
  body: unknown;
}

export class Orders {
  readonly log: LoggedCall[] = [];
  private troubles: Trouble[] = [];

  constructor(
    private readonly archive: Archive,
    private readonly tokens: AccessTokens,
    private readonly signIn: SignIn,
  ) {}

  troubleFor(path: string): Trouble | undefined {
    const trouble = this.troubles.find((one) => !one.path || one.path === path);
    if (trouble?.times && --trouble.times === 0) this.troubles = this.troubles.filter((one) => one !== trouble);
    return trouble;
  }

  /** Somebody new signs up by signing in. */
  private userFor(id = this.archive.data.users[0].id): string {
    const { users } = this.archive.data;
    if (!users.some((user) => user.id === id))
      users.push({ id, name: id, avatar: '', avatarByUser: '', createTime: Date.now() });
    return id;
  }

  carryOut(order: ServiceOrder): void {
    if (order.trouble) this.troubles.push({ ...order.trouble, times: order.trouble.times ?? 1 });
    if (order.heal) this.troubles = [];
    if (order.expireTokens) this.tokens.expire();
    if (order.scan) this.signIn.scan(this.userFor(order.scan.userId));
    if (order.say) this.signIn.tell(order.say);
    if (order.closeSockets !== undefined) this.signIn.closeSockets(order.closeSockets);
    if (order.review) {
      const { id, ...verdict } = order.review;
      Object.assign(this.archive.data.network.find((one) => one.id === id) ?? {}, verdict);
    }
    if (order.publish) {
      const now = Date.now();
      this.archive.data.network.push({
        id: this.archive.newId(),
        name: '',
        userId: '1',
        type: 1,
        creator: '',
        isOfficial: false,
        officialScore: 0,
        downloadCount: 0,
        status: 3,
        rejectReason: 0,
        createTime: now,
        updateTime: now,
        ...order.publish,
      });
    }
  }
}
