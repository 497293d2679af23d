// Loaded into the program before it starts: mail servers listen on ports that a test may not open, so it goes to another one.
import { syncBuiltinESMExports } from 'node:module'
import net from 'node:net'

const { connect } = net
net.connect = ((to: { port?: number } | string, ...rest: []) => {
  const isMail = typeof to === 'object' && to.port === 587
  return Reflect.apply(connect, net, [isMail ? { ...to, port: Number(process.env['MAIL_PORT']) } : to, ...rest])
}) as never
syncBuiltinESMExports()
