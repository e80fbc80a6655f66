import { NetworkMaterialSortType } from '@/data/materials';
import { isObject } from '@/lib/json';
import { get, post, request, save, submit, unexpected } from './client';
import type {
  MaterialDto,
  NetworkMaterialDto,
  NetworkMaterialQuery,
  NetworkMaterialRecord,
  PageParams,
  RecordPage,
  UserMaterialQuery,
  UserMaterialRecord,
} from './records';
import { SessionEnded } from './session';

const query = (values: Record<string, string>) =>
  `?${
    Object.entries(values)
      .map(([name, value]) => `${name}=${encodeURIComponent(value)}`).join('&')
  }`;

const shown = ['name', 'description', 'icon', 'backGround', 'creator'];

/** Ids are texts here, whatever the service makes of them. What a card shows as text is one, or is missing. */
function withTextIds<T extends { id: string }>(record: unknown): T {
  if (!isObject(record)) throw unexpected();
  const { id, userId } = record;
  const unreadable = shown.filter((field) => typeof record[field] === 'object').map((field) => [field, undefined]);
  return {
    ...record,
    ...Object.fromEntries(unreadable),
    id: textOf(id),
    ...(userId === undefined ? {} : { userId: textOf(userId) }),
  } as unknown as T;
}

export const textOf = (id: unknown) => (id === null || id === undefined ? '' : String(id));

function pageOf<T extends { id: string }>(reply: unknown): RecordPage<T> {
  if (!isObject(reply) || !Array.isArray(reply.records)) throw unexpected();
  return {
    records: reply.records.map(withTextIds<T>),
    total: typeof reply.total === 'number' ? reply.total : undefined,
  };
}

function ownRecord(reply: unknown): UserMaterialRecord {
  const record = withTextIds<UserMaterialRecord>(reply);
  if (!record.id) throw unexpected();
  return record;
}

export const saveUserMaterial = async (materialDto: MaterialDto, userId: string): Promise<UserMaterialRecord> =>
  ownRecord(await save('/userElectronMaterials/save', { ...materialDto, userId }));

export const updateUserPreset = (id: string, body: MaterialDto): Promise<unknown> =>
  submit(`/userElectronMaterials/update${query({ id })}`, body);

export const deleteUserMaterial = (ids: readonly string[]): Promise<unknown> =>
  submit('/userElectronMaterials/delete', ids);

export const getUserMaterials = async (userId: string, pageParams: PageParams, filters: UserMaterialQuery = {}) =>
  pageOf<UserMaterialRecord>(
    await post(`/userElectronMaterials/page${query({ userId })}`, {
      pageParams,
      electronUserMaterialQuery: filters,
    }),
  );

/** How many materials the user has. */
export async function getUserMaterialsCount(userId: string): Promise<number> {
  const count = await get(`/userElectronMaterials/count${query({ userId })}`);
  if (typeof count !== 'number') throw unexpected();
  return count;
}

/** Whether the service accepts the code of a preset. */
export const validateUserMaterial = async (code: string): Promise<boolean> =>
  await save('/userElectronMaterials/validate', { code }) === true;

/** What another computer may have made of it. A service that does not tell has no news, and keeps nobody from saving. */
export async function findUserPresetById(id: string): Promise<UserMaterialRecord | undefined> {
  try {
    const path = `/userElectronMaterials/findById${query({ id })}`;
    const record = ownRecord(await request({ method: 'GET', path, isQuiet: true }));
    if (record.name && (record.code || record.objects)) return record;
    throw unexpected();
  } catch (error) {
    if (error instanceof SessionEnded) throw error;
    console.warn(`Whether material ${id} was changed elsewhere is not known:`, error);
    return undefined;
  }
}

/** The service copies it into the user's own materials. */
export const downloadNetworkMaterial = (id: string, userId: string): Promise<unknown> =>
  submit(`/userElectronMaterials/downloadNetWorkMaterial${query({ id, userId })}`);

/** Gives the address of the picture. */
export const updateMaterialBackGround = async (materialId: string, formData: FormData): Promise<string> =>
  addressOf(await submit(`/userElectronMaterials/updateBackGround${query({ materialId })}`, formData));

export const getNetWorkMaterials = async (
  pageParams: PageParams,
  filters: NetworkMaterialQuery = {},
  sortType: NetworkMaterialSortType = NetworkMaterialSortType.latest,
) =>
  pageOf<NetworkMaterialRecord>(
    await post('/netWorkMaterials/page', {
      pageParams,
      netWorkMaterialQuery: filters,
      sortType,
    }),
  );

export const saveNetWorkMaterial = (networkMaterialDto: NetworkMaterialDto): Promise<unknown> =>
  submit('/netWorkMaterials/save', networkMaterialDto);

/** An uploaded picture's address comes as a text or as an object's `url`; empty when there is none. */
export const addressOf = (reply: unknown): string => {
  const address = isObject(reply) ? reply.url : reply;
  return typeof address === 'string' ? address : '';
};
