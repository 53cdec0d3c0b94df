/** Where DaVinci Resolve installs what scripts need. */
export interface ResolveScriptPaths {
  scriptApi: string;
  scriptLib: string;
  /** The folder of the Python module. */
  modulesPath: string;
}

export function getResolvePaths(platform: NodeJS.Platform, env: NodeJS.ProcessEnv): ResolveScriptPaths {
  if (platform === 'win32') {
    const programData = env.PROGRAMDATA || 'C:\\ProgramData';
    const scriptApi = `${programData}\\Blackmagic Design\\DaVinci Resolve\\Support\\Developer\\Scripting`;
    const scriptLib = 'C:\\Program Files\\Blackmagic Design\\DaVinci Resolve\\fusionscript.dll';
    return { scriptApi, scriptLib, modulesPath: `${scriptApi}\\Modules` };
  }
  const scriptApi = '/Library/Application Support/Blackmagic Design/DaVinci Resolve/Developer/Scripting';
  const scriptLib =
    '/Applications/DaVinci Resolve/DaVinci Resolve.app/Contents/Libraries/Fusion/fusionscript.so';
  return { scriptApi, scriptLib, modulesPath: `${scriptApi}/Modules/` };
}

/** The environment in which Python finds Resolve. */
export function resolveEnvironment(platform: NodeJS.Platform, env: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  const { scriptApi, scriptLib, modulesPath } = getResolvePaths(platform, env);
  return {
    ...env,
    RESOLVE_SCRIPT_API: scriptApi,
    RESOLVE_SCRIPT_LIB: scriptLib,
    PYTHONPATH: [modulesPath, env.PYTHONPATH].filter(Boolean).join(platform === 'win32' ? ';' : ':'),
  };
}
