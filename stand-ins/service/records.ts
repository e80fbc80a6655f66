export interface User {
  /** The service counts its users; ids travel as numbers when they are some. */
  id: string;
  name: string;
  avatar: string;
  avatarByUser: string;
  createTime: number;
}

export interface Material {
  id: string;
  name: string;
  userId: string;
  type: number;
  category?: number;
  code?: string;
  objects?: string;
  timeline?: string;
  icon?: string;
  description?: string;
  backGround?: string;
  createTime: number;
  updateTime: number;
  isFromNet?: boolean;
  isUpload?: boolean;
}

export interface NetworkMaterial extends Omit<Material, 'isFromNet' | 'isUpload'> {
  creator: string;
  isOfficial: boolean;
  officialScore: number;
  downloadCount: number;
  /** 0 refused, 1 waits, 2 approved, 3 in the library, 4 taken out. */
  status: number;
  rejectReason: number;
}

export interface ServiceData {
  lastId: number;
  users: User[];
  /** Who is signed in, by the browser's session. */
  sessions: Record<string, string>;
  materials: Material[];
  network: NetworkMaterial[];
  feedback: { userId: string; type: string; feedBack: string; files: number }[];
}
