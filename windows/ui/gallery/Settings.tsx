import { useState } from 'react';
import { Checkbox, Section, Segments, Select, Slider, Switch, TextField } from '../index.ts';
import styles from './Gallery.module.css';

const TEXTS = {
  en: {
    light: 'Light',
    exposure: 'Exposure',
    temperature: 'Temperature',
    sharpening: 'Sharpening',
    engine: 'Engine',
    choices: ['As the camera does', 'Neutral'],
    name: 'File name',
    placeholder: 'Search',
    overlay: 'Show the AF point',
    raw: 'Include RAW files',
  },
  ja: {
    light: 'ライト',
    exposure: '露光量',
    temperature: '色温度（ホワイトバランス）',
    sharpening: 'シャープネス',
    engine: '現像エンジンの種類',
    choices: ['カメラの設定に合わせて自動的に現像する', 'ニュートラル'],
    name: 'ファイル名',
    placeholder: 'ファイル名で検索',
    overlay: 'プレビューにAFポイントを重ねて表示する',
    raw: 'RAWファイルも書き出しの対象に含める',
  },
  ko: {
    light: '밝기',
    exposure: '노출',
    temperature: '색온도(화이트 밸런스)',
    sharpening: '선명도',
    engine: '현상 엔진',
    choices: ['카메라 설정에 맞추어 자동으로 현상', '뉴트럴'],
    name: '파일 이름',
    placeholder: '파일 이름으로 검색',
    overlay: '미리보기에 AF 포인트를 겹쳐서 표시',
    raw: 'RAW 파일도 내보내기에 포함',
  },
};

export function Settings({ language = 'en' }: { language?: keyof typeof TEXTS }) {
  const texts = TEXTS[language];
  const [exposure, setExposure] = useState(0.35);
  const [temperature, setTemperature] = useState(-12);
  const [engine, setEngine] = useState('0');
  const [name, setName] = useState('');
  const [isOn, setIsOn] = useState(true);
  const [hasRaw, setHasRaw] = useState(true);
  return (
    <div className={styles.panel} lang={language}>
      <Section title={texts.light}>
        <Slider
          label={texts.exposure}
          value={exposure}
          defaultValue={0}
          {...{ min: -5, max: 5, step: 0.01 }}
          unit=" EV"
          onChange={setExposure}
        />
        <Slider
          label={texts.temperature}
          value={temperature}
          defaultValue={0}
          {...{ min: -100, max: 100, step: 1 }}
          onChange={setTemperature}
        />
        <Slider
          label={texts.sharpening}
          value={25}
          defaultValue={0}
          {...{ min: 0, max: 100, step: 1 }}
          onChange={() => {}}
          disabled
        />
        <Select
          label={texts.engine}
          value={engine}
          options={texts.choices.map((label, index) => ({ value: `${index}`, label }))}
          onChange={setEngine}
        />
        <TextField label={texts.name} value={name} onChange={setName} placeholder={texts.placeholder} />
        <Segments>
          {['RAW', 'JPEG'].map((kind) => (
            <button
              key={kind}
              type="button"
              aria-pressed={hasRaw === (kind === 'RAW')}
              onClick={() => setHasRaw(kind === 'RAW')}
            >
              {kind}
            </button>
          ))}
        </Segments>
        <Switch label={texts.overlay} isOn={isOn} onChange={setIsOn} />
        <Switch label={texts.overlay} isOn={!isOn} onChange={() => setIsOn(!isOn)} />
        <Switch label={texts.overlay} isOn={false} onChange={() => {}} disabled />
        <Checkbox label={texts.raw} isChecked={hasRaw} onChange={setHasRaw} />
        <Checkbox label={texts.raw} isChecked={false} onChange={() => {}} />
        <Checkbox label={texts.raw} isChecked disabled onChange={() => {}} />
      </Section>
    </div>
  );
}
