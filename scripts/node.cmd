@rem Windows looks in the current folder first, so "node" in scripts/ runs this: the Node that runs npm.
@rem installMissing.mjs needs that one, since "npm ci" cannot delete our own node.exe while it is running.
@"%npm_node_execpath%" %*
