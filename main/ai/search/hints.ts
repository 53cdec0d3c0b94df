// Words that tell what a question is about. Japanese has no blanks, so each counts also inside a longer word.

export const SIMPLE_DATE_HINT = /\d{4}|\d{1,2}月|去年|昨年|先月|今月|今日|昨日|明日|春|夏|秋|冬/;

const COMMON_SCENES =
  '馬|鳥|海|空|夜|雪|公園|遊園地|森|花|橋|城|電車|自転車|車|スポーツ|野球|水泳|祭り|屋外|室内|動物';
export const SIMPLE_VISION_HINTS = new RegExp(`${COMMON_SCENES}|子供|こども|犬|猫|人物`);
export const SCENE_WORDS = new RegExp(
  `${COMMON_SCENES}|レジャー|山|川|湖|砂浜|ビーチ|プール|道路|建物|食事|料理`,
);

export const CHILD_HINTS = /子供|こども|キッズ|kids|child|園児|幼児|赤ちゃん|baby/i;
export const DOG_WORDS = /犬|dog|ワンコ|わんこ/i;
export const CAT_WORDS = /猫|cat|ニャンコ|にゃんこ/i;

export const LENS_HINTS = /レンズ|lens|単焦点|ズーム|望遠|広角|マクロ|telephoto|wide|mm/i;
export const CAMERA_HINTS = /カメラ|camera|[ZR]\d|α|ソニー|ニコン|キヤノン|canon|nikon|sony|fuji|lumix|パナ/i;

/** The first that fits counts. */
const FORMATS = [
  ['N-RAW', /n-?raw/i],
  ['R3D', /r3d/i],
  ['CRM', /crm|c-?raw/i],
  ['ProRes', /prores|プロレス/i],
  ['MOV', /mov/i],
  ['MP4', /mp4/i],
] as const;

/** Empty when the question names none. */
export const extractFormatKeyword = (question: string): string =>
  FORMATS.find(([, words]) => words.test(question))?.[0] ?? '';
