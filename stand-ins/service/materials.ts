/*
 * Keeps users' own materials and the library they share, as two sets of routes over the same
 * archive. Requests are reduced to the fields a caller may set, and records leave through `told`,
 * which gives ids and picture addresses the form that callers expect. Downloading copies a library
 * entry into the user's own materials; saving to the library adds an entry that waits for
 * approval. Handlers change the archive's data in memory and leave writing it to the caller.
 */
import { Script } from 'node:vm';
import { type Archive, withAddress, withoutAddress } from './archive';
import { ownerOf, Refused, type Routes, type ServiceCall } from './calls';
import type { Material, NetworkMaterial } from './records';

const fields = ['name', 'category', 'code', 'description', 'icon', 'objects', 'timeline', 'type', 'isUpload'] as const;

/** Only what the caller sent changes. */
function sentFields(body: Record<string, unknown>): Partial<Material> {
  // Only names in `fields` pass, so a body cannot set `id`, `userId` or `isFromNet`: `{ name: 'a',
  // userId: 9 }` becomes `{ name: 'a' }`. A null counts as sent and overwrites.
  const sent = Object.fromEntries(fields.filter((name) => body[name] !== undefined).map((name) => [name, body[name]]));
  // Kept as a bare path such as `/pictures/7.png`, because the address in front of it depends on
  // the caller.
  return body.backGround === undefined ? sent : { ...sent, backGround: withoutAddress(body.backGround) };
}

/** Reads the code and never runs it. */
function isObjectExpression(code: unknown): boolean {
  try {
    // The parentheses make the braces an object instead of a block, and the line break keeps a
    // trailing `//` comment from swallowing the closing one. `Script` only compiles here; a syntax
    // error throws and ends as false.
    return typeof code === 'string' && code.trim().startsWith('{') && !!new Script(`(${code}\n)`);
  } catch {
    return false;
  }
}

function pageOf<T extends { id: string; backGround?: string }>(records: T[], { body, address }: ServiceCall) {
  const { current = 1, size = 20 } = (body.pageParams ?? {}) as { current?: number; size?: number };
  // Pages count from 1: page 2 of size 20 takes the records at 20 to 39. A page past the end is
  // empty, while `total` still counts all that matched.
  const page = records.slice((current - 1) * size, current * size);
  return { records: page.map((record) => told(record, address)), total: records.length };
}

/** Ids that are numbers travel as numbers. */
export const idOf = (id: string) => (/^\d+$/.test(id) ? Number(id) : id);

/**
 * Makes a copy, so the stored id stays a text and the stored background keeps its bare path.
 */
const told = <T extends { id: string; backGround?: string }>(record: T, address: string) => ({
  ...record,
  id: idOf(record.id),
  backGround: withAddress(record.backGround, address),
});

const newestFirst = (a: { createTime: number }, b: { createTime: number }) => b.createTime - a.createTime;

/**
 * By the caller's `sortType`; a missing or unknown number finds nothing here and falls back to the
 * newest first.
 */
const orders: Record<number, (a: NetworkMaterial, b: NetworkMaterial) => number> = {
  1: newestFirst,
  2: (a, b) => b.downloadCount - a.downloadCount,
  3: (a, b) => b.officialScore - a.officialScore,
};

export const materialRoutes = (archive: Archive): Routes => ({ ...ownRoutes(archive), ...libraryRoutes(archive) });

/** What users keep for themselves. */
function ownRoutes(archive: Archive): Routes {
  const { data } = archive;
  const own = (call: ServiceCall, name = 'id') => {
    const userId = ownerOf(call);
    // Somebody else's material is refused just like one that does not exist. What is returned is
    // the stored record itself, so callers change the archive by assigning to it.
    const found = data.materials.find((material) => material.id === call.query.get(name) && material.userId === userId);
    if (!found) throw new Refused('素材不存在');
    return found;
  };
  const add = (userId: string, material: Partial<Material>) => {
    const now = Date.now();
    // Order matters: name, type and the flags can be replaced by `material`, but id, owner and
    // times come after it and cannot.
    const added = {
      name: '',
      type: 1,
      isFromNet: false,
      isUpload: false,
      ...material,
      id: archive.newId(),
      userId,
      createTime: now,
      updateTime: now,
    };
    data.materials.push(added);
    return added;
  };
  return {
    'POST /userElectronMaterials/save': (call) => told(add(ownerOf(call), sentFields(call.body)), call.address),
    'POST /userElectronMaterials/update': (call) => {
      Object.assign(own(call), sentFields(call.body), { updateTime: Date.now() });
      return true;
    },
    'POST /userElectronMaterials/delete': (call) => {
      const userId = ownerOf(call);
      // Numeric ids were told as numbers and may come back as such, while stored ids are texts.
      const ids = call.list.map(String);
      // Ids that are unknown or belong to others are passed over without an error. The array is
      // replaced, so read `data.materials` afresh instead of holding on to it.
      data.materials = data.materials.filter((material) => material.userId !== userId || !ids.includes(material.id));
      return true;
    },
    'POST /userElectronMaterials/page': (call) => {
      const userId = ownerOf(call);
      const { category, isFromNet } = (call.body.electronUserMaterialQuery ?? {}) as Partial<Material>;
      // `filter` makes a new array, so sorting leaves the stored order alone. Without a category
      // all of them match, and `isFromNet` narrows the list only when true.
      return pageOf(
        data.materials.filter((material) =>
          material.userId === userId
          && (category === undefined || material.category === category)
          && (!isFromNet || material.isFromNet)
        ).sort(newestFirst),
        call,
      );
    },
    'GET /userElectronMaterials/count': (call) => {
      const userId = ownerOf(call);
      return data.materials.filter((material) => material.userId === userId).length;
    },
    'GET /userElectronMaterials/findById': (call) => told(own(call), call.address),
    'POST /userElectronMaterials/validate': (call) => !!ownerOf(call) && isObjectExpression(call.body.code),
    'POST /userElectronMaterials/downloadNetWorkMaterial': (call) => {
      const userId = ownerOf(call);
      const shared = data.network.find(({ id, status }) => id === call.query.get('id') && status === 3);
      if (!shared) throw new Refused('素材不存在');
      // Counts downloads, not users: a second one by the same user counts again and adds another
      // copy with an id of its own.
      shared.downloadCount++;
      const { name, type, category, code, icon, description, backGround } = shared;
      add(userId, { name, type, category, code, icon, description, backGround, isFromNet: true });
      return true;
    },
    'POST /userElectronMaterials/updateBackGround': async (call) => {
      // Looked up before the picture is kept, so a refused id leaves no file behind.
      const material = own(call, 'materialId');
      material.backGround = await archive.keepPicture(call.file);
      return { url: withAddress(material.backGround, call.address) };
    },
  };
}

/** What they share with everybody. */
function libraryRoutes(archive: Archive): Routes {
  const { data } = archive;
  return {
    'POST /netWorkMaterials/page': (call) => {
      // Without a status the library itself is meant, open to callers who are not signed in.
      // Asking for status 1 with `userId` 5 works for user 5 alone, and leaving `userId` out is
      // refused.
      const { isOfficial, userId, status = 3 } = (call.body.netWorkMaterialQuery ?? {}) as Partial<NetworkMaterial>;
      // What is not in the library is its author's business.
      if (status !== 3 && ownerOf(call) !== String(userId)) throw new Refused('无权访问', 403);
      return pageOf(
        data.network.filter((material) =>
          material.status === status
          && (isOfficial === undefined || material.isOfficial === isOfficial)
          && (userId === undefined || material.userId === String(userId))
        ).sort(orders[Number(call.body.sortType)] ?? newestFirst),
        call,
      );
    },
    'POST /netWorkMaterials/save': (call) => {
      const userId = ownerOf(call);
      const now = Date.now();
      // Starts at status 1, so it is neither listed by default nor downloadable until its status
      // becomes 3. As in `add`, what follows the sent fields cannot be set by the caller.
      data.network.push({
        name: '',
        type: 1,
        ...sentFields(call.body),
        id: archive.newId(),
        userId,
        creator: String(call.body.creator ?? ''),
        isOfficial: false,
        officialScore: 0,
        downloadCount: 0,
        status: 1,
        rejectReason: 0,
        createTime: now,
        updateTime: now,
      });
      return true;
    },
  };
}
