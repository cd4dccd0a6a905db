#include "System/ModelServerCommand.h"

#include "System/LocalTools.h"

using namespace Qt::StringLiterals;

ModelServerCommand ModelServerCommand::of(RuntimeKind kind, const LocalModelDiskScanner::Model &model, int port)
{
    const QString context = QString::number(contextLength);
    const QStringList address{u"--host"_s, u"127.0.0.1"_s, u"--port"_s, QString::number(port)};
    if (kind == RuntimeKind::LlamaServer) {
        const QString tool = LocalTools::whichOnPATH(u"llama-server"_s);
        const QStringList options{u"-c"_s, context, u"-ngl"_s, u"99"_s, u"--alias"_s, model.displayName};
        return {u"llama-server"_s,
                {tool, QStringList{u"-m"_s, model.path} + address + options, u"llama-server.log"_s},
                tool.isEmpty() ? u"llama-server not found — install llama.cpp"_s : QString()};
    }
    if (kind == RuntimeKind::VMLX) {
        const QString tool = LocalTools::whichOnPATH(u"vmlx"_s);
        const QStringList options{u"--served-model-name"_s, model.displayName};
        return {u"vmlx serve"_s,
                {tool, QStringList{u"serve"_s, model.path} + address + options, u"vmlx.log"_s,
                 LocalTools::loginEnvironment()},
                tool.isEmpty() ? u"vmlx not found — expected ~/.local/bin/vmlx"_s : QString()};
    }
    const QString python = LocalTools::whichOnPATH(u"python3"_s);
    return {u"mlx_lm.server"_s,
            {python.isEmpty() ? u"/usr/bin/python3"_s : python,
             QStringList{u"-m"_s, u"mlx_lm.server"_s, u"--model"_s, model.path} + address, u"mlx-lm.log"_s,
             LocalTools::loginEnvironment()},
            LocalTools::mlxLmLooksInstalled() ? QString()
                                              : u"mlx_lm missing — run: uv pip install mlx-lm (or use vmlx)"_s};
}
